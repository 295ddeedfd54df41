import { Image } from "lucide-react";
import { type ReactNode, type RefObject, useEffect, useRef } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { cn } from "@/renderer/kit/classes";
import { useFileDrop } from "@/renderer/kit/fileDrop";
import { IconButton } from "@/renderer/kit/IconButton";
import { MarkdownImageLightboxProvider } from "@/renderer/kit/images/gallery";
import { picturesToPaste } from "@/renderer/kit/images/pastedPictures";
import { Spinner } from "@/renderer/kit/Status";
import { createStore } from "@/renderer/kit/store";
import { CommentImageGallery } from "../body/CommentImageGallery";
import { attachPictures, imagesAmong } from "./pictures";
import type { Discussion } from "./useDiscussion";
import { changeWriting, useWriting } from "./writings";

/** The text field, whose editor the feed does not wait for. */
const field = createStore<typeof import("../mentions/MentionTextarea") | null>(null);

/** Has the field ready before somebody can write. */
export const loadTextField = async () => field.set(await import("../mentions/MentionTextarea"));

/** Where somebody writes stays in view with its buttons, which stand below. */
function keepInView(form: HTMLElement | null) {
  if (form?.contains(document.activeElement)) form.scrollIntoView({ block: "nearest" });
}

interface CommentFormProps {
  /** Its text field. */
  ref: RefObject<{ focus(): void } | null>;
  discussion: Discussion;
  writingKey: string;
  placeholder?: string;
  rows: number;
  /** Nobody may write here. */
  disabled?: boolean;
  /** Agents only hear of new comments. */
  offersAgents: boolean;
  /** The buttons. */
  children: ReactNode;
}

/** The field in which comments are written and changed, with their pictures. */
export function CommentForm(props: CommentFormProps) {
  const { ref, discussion, writingKey, placeholder, rows, disabled, offersAgents } = props;
  const { eventId, loaded, saving, error, setError } = discussion;
  const text = getTimelineUiMessages(useLocale().locale);
  const { text: written, images, uploads } = useWriting(writingKey, (all) => all);
  const Field = field.use()?.MentionTextarea;
  const form = useRef<HTMLDivElement>(null);
  const picker = useRef<HTMLInputElement>(null);
  function attach(files: File[]) {
    setError(null);
    void attachPictures(eventId, writingKey, files, setError);
  }
  const drop = useFileDrop(!disabled, (files) => attach(imagesAmong(files)));

  useEffect(() => {
    // Lines and pictures push the buttons down.
    const sizes = new ResizeObserver(() => keepInView(form.current));
    if (form.current) sizes.observe(form.current);
    return () => sizes.disconnect();
  }, []);
  const awaitsComments = useRef(true);
  useEffect(() => {
    // So do they, or the line that says what has gone wrong.
    if (error || awaitsComments.current) keepInView(form.current);
    if (loaded.value) awaitsComments.current = false;
  }, [error, loaded.value]);
  useEffect(() => {
    if (saving) awaitsComments.current = true;
  }, [saving]);

  return (
    <div ref={form} className="grid grid-cols-1 gap-1" {...drop.handlers}>
      {Field ? (
        <Field
          ref={ref}
          value={written}
          onChange={(text) => changeWriting(writingKey, { text })}
          offersAgents={offersAgents}
          label={placeholder ?? text.commentEdit}
          placeholder={placeholder}
          rows={rows}
          disabled={disabled}
          className={cn("max-h-45", drop.isOver && "border-ring")}
          onFocus={() => keepInView(form.current)}
          onPaste={(event) => {
            const pictures = picturesToPaste(event.clipboardData);
            if (pictures.length === 0 || disabled) return;
            event.preventDefault();
            attach(pictures);
          }}
        />
      ) : (
        <div className="h-9 rounded-lg border border-input" />
      )}
      {images.length > 0 && (
        <MarkdownImageLightboxProvider sourceKey={images.map(({ url }) => url).join("|")}>
          <CommentImageGallery
            images={images}
            onRemove={{
              label: text.commentRemoveImage,
              remove: (url) =>
                changeWriting(writingKey, { images: images.filter((image) => image.url !== url) }),
            }}
          />
        </MarkdownImageLightboxProvider>
      )}
      <div className="flex items-center gap-1">
        <input
          ref={picker}
          type="file"
          hidden
          multiple
          accept="image/png,image/jpeg,image/webp,image/gif"
          onChange={({ target }) => {
            attach(imagesAmong(target.files ?? []));
            target.value = "";
            ref.current?.focus();
          }}
        />
        <IconButton
          size="icon-xs"
          label={text.commentInsertImage}
          disabled={disabled || uploads.length > 0}
          onClick={() => picker.current?.click()}
        >
          {uploads.length > 0 ? <Spinner /> : <Image />}
        </IconButton>
        <span className="flex-1" />
        {props.children}
      </div>
    </div>
  );
}
