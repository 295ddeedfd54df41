import { Dialog as BaseDialog } from "@base-ui/react/dialog";
import { useRef } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { Enclosed } from "../Enclosed";
import type { Store } from "../store";
import { type LightboxImage, LightboxViewer } from "./LightboxViewer";
import { getLightboxMessages } from "./lightboxMessages";

interface MarkdownImageLightboxProps {
  images: Store<LightboxImage[]>;
  openId: string;
  onClose(): void;
  onNavigate(id: string): void;
}

/** Shows one picture of a gallery over the whole window. */
export function MarkdownImageLightbox(props: MarkdownImageLightboxProps) {
  const { openId, onClose, onNavigate } = props;
  const text = getLightboxMessages(useLocale().locale);
  const images = props.images.use();
  const closeButton = useRef<HTMLButtonElement>(null);
  const index = images.findIndex(({ id }) => id === openId);
  const image = images[index];
  if (!image) return null;
  return (
    <BaseDialog.Root open onOpenChange={(open) => !open && onClose()}>
      <BaseDialog.Portal>
        <Enclosed>
          <BaseDialog.Popup
            aria-label={image.alt.trim() || text.untitled}
            initialFocus={closeButton}
            onClick={({ target, currentTarget }) => target === currentTarget && onClose()}
            className="fixed inset-0 z-(--z-modal) bg-window outline-none transition-opacity duration-(--motion-viewer) starting:opacity-0"
          >
            <LightboxViewer {...{ images, index, image, closeButton, onClose, onNavigate }} />
          </BaseDialog.Popup>
        </Enclosed>
      </BaseDialog.Portal>
    </BaseDialog.Root>
  );
}
