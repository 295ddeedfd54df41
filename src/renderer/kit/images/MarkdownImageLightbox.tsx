import { Dialog as BaseDialog } from "@base-ui/react/dialog";
import { ChevronLeft, ChevronRight, Download, ImageOff, Minus, Plus, X } from "lucide-react";
import { type RefObject, useCallback, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "../action";
import { Button } from "../Button";
import { IconButton } from "../IconButton";
import { KeyBarrier, useKeyLayer } from "../keys";
import { Spinner } from "../Status";
import type { Store } from "../store";
import { Tooltip } from "../Tooltip";
import { useDisplayMarkdownImageSrc } from "./displaySource";
import type { LightboxImage } from "./gallery";
import { LightboxStage, type Zoom } from "./LightboxStage";
import { getLightboxMessages } from "./lightboxMessages";
import { savePicture } from "./savePicture";
import { LIGHTBOX_MAX_SCALE, LIGHTBOX_MIN_SCALE, nextLightboxScale, type Size } from "./zoom";

/** What the viewer knows of the picture that it shows. */
interface View {
  image: LightboxImage;
  scale: number;
  natural?: Size;
  failed?: boolean;
}

const newView = (image: LightboxImage): View => ({ image, scale: LIGHTBOX_MIN_SCALE });

/** Loads a picture that the user may want to see next. */
function LoadAhead({ src }: { src: string }) {
  const address = useDisplayMarkdownImageSrc(src);
  useEffect(() => {
    if (address) new Image().src = address;
  }, [address]);
  return null;
}

const canOpenOutside = (src: string) => !/^(data|blob):/i.test(src);

interface ViewerProps {
  images: LightboxImage[];
  index: number;
  image: LightboxImage;
  closeButton: RefObject<HTMLButtonElement | null>;
  onClose(): void;
  onNavigate(id: string): void;
}

function Viewer({ images, index, image, closeButton, onClose, onNavigate }: ViewerProps) {
  const text = getLightboxMessages(useLocale().locale);
  const saving = useAction();
  const [view, setView] = useState(newView(image));
  if (view.image !== image) {
    setView(newView(image));
    saving.reset();
  }
  const { scale, natural, failed } = view;
  const zoom: Zoom = useCallback((change) => {
    setView((before) => ({ ...before, scale: change(before.scale) }));
  }, []);

  const stage = useRef<HTMLDivElement>(null);
  const address = useDisplayMarkdownImageSrc(image.src);
  const title = image.alt.trim() || text.untitled;
  const previous = images[index - 1];
  const next = images[index + 1];

  const zoomIn = () => zoom((before) => nextLightboxScale(before, 1));
  const zoomOut = () => zoom((before) => nextLightboxScale(before, -1));
  const fit = () => zoom(() => LIGHTBOX_MIN_SCALE);
  const keys: Record<string, () => void> = {
    Escape: onClose,
    "+": zoomIn,
    "=": zoomIn,
    "-": zoomOut,
    _: zoomOut,
    "0": fit,
    ArrowLeft: () => previous && onNavigate(previous.id),
    ArrowRight: () => next && onNavigate(next.id),
  };
  useKeyLayer((event) => {
    const act = keys[event.key];
    if (!act || event.ctrlKey || event.metaKey || event.altKey) return false;
    act();
    return true;
  });

  function fitAndReturn() {
    flushSync(fit);
    stage.current?.scrollTo(0, 0);
  }

  return (
    <>
      <KeyBarrier />
      <LightboxStage
        stage={stage}
        address={failed ? undefined : address}
        alt={image.alt}
        natural={natural}
        scale={scale}
        zoom={zoom}
        onLoad={(size) => setView((before) => ({ ...before, natural: size }))}
        onError={() => setView((before) => ({ ...before, failed: true }))}
        onPressBeside={onClose}
      />
      {!natural && (
        <div className="absolute top-1/2 left-1/2 grid -translate-1/2 justify-items-center gap-2 text-muted-foreground">
          {failed ? (
            <>
              <ImageOff className="size-6" />
              <p>{text.broken}</p>
              {canOpenOutside(image.src) && (
                <a
                  href={image.src}
                  target="_blank"
                  rel="noopener noreferrer"
                  className="text-primary underline-offset-4 hover:underline"
                >
                  {text.openOutside}
                </a>
              )}
            </>
          ) : (
            <Spinner className="size-5" />
          )}
        </div>
      )}

      <header className="absolute inset-x-0 top-0 flex h-16 items-center gap-1 pr-[calc(1rem+var(--window-controls-end))] pl-[calc(1rem+var(--window-controls-start))]">
        <div className="mr-auto min-w-0">
          <b className="block truncate" title={title}>
            {title}
          </b>
          <p className="truncate text-muted-foreground text-xs tabular-nums">
            {natural ? `${natural.width} × ${natural.height}` : text.untitled}
            {images.length > 1 && ` · ${index + 1} / ${images.length}`}
          </p>
        </div>
        <Button
          variant="ghost"
          size="sm"
          aria-label={text.download}
          disabled={!natural}
          busy={saving.busy}
          onClick={() => address && saving.run(() => savePicture(address, title))}
        >
          <Download />
          <span className="hidden sm:inline">{text.downloadShort}</span>
        </Button>
        <Tooltip text={text.closeTitle} side="bottom">
          <Button
            ref={closeButton}
            variant="ghost"
            size="icon-sm"
            aria-label={text.close}
            onClick={onClose}
          >
            <X />
          </Button>
        </Tooltip>
      </header>

      {images.length > 1 && (
        <>
          <IconButton
            label={text.previous}
            size="icon-lg"
            className="absolute top-1/2 left-4 -translate-y-1/2"
            disabled={!previous}
            onClick={() => previous && onNavigate(previous.id)}
          >
            <ChevronLeft />
          </IconButton>
          <IconButton
            label={text.next}
            size="icon-lg"
            className="absolute top-1/2 right-4 -translate-y-1/2"
            disabled={!next}
            onClick={() => next && onNavigate(next.id)}
          >
            <ChevronRight />
          </IconButton>
          {previous && <LoadAhead key={previous.id} src={previous.src} />}
          {next && <LoadAhead key={next.id} src={next.src} />}
        </>
      )}

      <div className="absolute bottom-5 left-1/2 flex -translate-x-1/2 items-center gap-1 rounded-xl bg-popover p-1 shadow-popover">
        <IconButton
          label={text.zoomOut}
          disabled={!natural || scale <= LIGHTBOX_MIN_SCALE}
          onClick={zoomOut}
        >
          <Minus />
        </IconButton>
        <Tooltip text={text.fitTitle}>
          <Button
            variant="ghost"
            size="sm"
            aria-label={text.fit}
            className="w-14 tabular-nums"
            onClick={fitAndReturn}
          >
            {scale === LIGHTBOX_MIN_SCALE ? text.fitShort : `${Math.round(scale * 100)}%`}
          </Button>
        </Tooltip>
        <IconButton
          label={text.zoomIn}
          disabled={!natural || scale >= LIGHTBOX_MAX_SCALE}
          onClick={zoomIn}
        >
          <Plus />
        </IconButton>
      </div>
      {Boolean(saving.error) && (
        <p role="status" className="absolute bottom-20 left-1/2 -translate-x-1/2 text-destructive">
          {text.downloadFailed}
        </p>
      )}
    </>
  );
}

interface MarkdownImageLightboxProps {
  images: Store<LightboxImage[]>;
  openId: string;
  variant: string;
  onClose(): void;
  onNavigate(id: string): void;
}

/** Shows one picture of a gallery over the whole window. */
export function MarkdownImageLightbox(props: MarkdownImageLightboxProps) {
  const { openId, variant, onClose, onNavigate } = props;
  const text = getLightboxMessages(useLocale().locale);
  const images = props.images.use();
  const closeButton = useRef<HTMLButtonElement>(null);
  const index = images.findIndex(({ id }) => id === openId);
  const image = images[index];
  if (!image) return null;
  return (
    <BaseDialog.Root open onOpenChange={(open) => !open && onClose()}>
      <BaseDialog.Portal>
        <BaseDialog.Popup
          data-variant={variant}
          aria-label={image.alt.trim() || text.untitled}
          initialFocus={closeButton}
          onClick={({ target, currentTarget }) => target === currentTarget && onClose()}
          className="fixed inset-0 z-(--z-modal) bg-window outline-none transition-opacity duration-150 motion-reduce:transition-none starting:opacity-0"
        >
          <Viewer {...{ images, index, image, closeButton, onClose, onNavigate }} />
        </BaseDialog.Popup>
      </BaseDialog.Portal>
    </BaseDialog.Root>
  );
}
