import { ImageOff } from "lucide-react";
import { type RefObject, useCallback, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useLocale } from "@/renderer/i18n/locale";
import { KeyBarrier, useKeyLayer } from "../keys";
import { Spinner } from "../Status";
import { useDisplayMarkdownImageSrc } from "./displaySource";
import { LightboxHead, PageButtons, ZoomBar } from "./LightboxControls";
import { LightboxStage, type Zoom } from "./LightboxStage";
import { getLightboxMessages } from "./lightboxMessages";
import { LIGHTBOX_MIN_SCALE, nextLightboxScale, type Size } from "./zoom";

export interface LightboxImage {
  id: string;
  src: string;
  alt: string;
}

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

/** Stands in the middle until the picture does, and stays when it cannot be had. */
function PictureStatus({ src, failed }: { src: string; failed: boolean }) {
  const text = getLightboxMessages(useLocale().locale);
  const canOpenOutside = !/^(data|blob):/i.test(src);
  return (
    <div className="absolute top-1/2 left-1/2 grid -translate-1/2 justify-items-center gap-2 text-muted-foreground">
      {failed ? (
        <>
          <ImageOff className="size-6" />
          <p>{text.broken}</p>
          {canOpenOutside && (
            <a
              href={src}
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
  );
}

interface LightboxViewerProps {
  images: LightboxImage[];
  index: number;
  image: LightboxImage;
  closeButton: RefObject<HTMLButtonElement | null>;
  onClose(): void;
  onNavigate(id: string): void;
}

/** What the viewer's window holds. It has keys for everything that it has buttons for. */
export function LightboxViewer(props: LightboxViewerProps) {
  const { images, index, image, onClose, onNavigate } = props;
  const [view, setView] = useState(newView(image));
  if (view.image !== image) setView(newView(image));
  const { scale, natural } = view;
  const zoom: Zoom = useCallback((change) => {
    setView((before) => ({ ...before, scale: change(before.scale) }));
  }, []);

  const stage = useRef<HTMLDivElement>(null);
  const address = useDisplayMarkdownImageSrc(image.src);
  const failed = view.failed || address === null;
  const previous = images[index - 1];
  const next = images[index + 1];

  const showPrevious = previous && (() => onNavigate(previous.id));
  const showNext = next && (() => onNavigate(next.id));
  const zoomIn = () => zoom((before) => nextLightboxScale(before, 1));
  const zoomOut = () => zoom((before) => nextLightboxScale(before, -1));
  const fit = () => zoom(() => LIGHTBOX_MIN_SCALE);

  const keys: Record<string, (() => void) | undefined> = {
    Escape: onClose,
    "+": zoomIn,
    "=": zoomIn,
    "-": zoomOut,
    _: zoomOut,
    "0": fit,
    ArrowLeft: showPrevious,
    ArrowRight: showNext,
  };
  useKeyLayer(({ key, ctrlKey, metaKey, altKey }) => {
    if (!(key in keys) || ctrlKey || metaKey || altKey) return false;
    keys[key]?.();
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
      {!natural && <PictureStatus src={image.src} failed={failed} />}
      <LightboxHead
        title={image.alt.trim()}
        position={images.length > 1 ? `${index + 1} / ${images.length}` : null}
        natural={natural}
        address={address ?? undefined}
        closeButton={props.closeButton}
        onClose={onClose}
      />
      {images.length > 1 && <PageButtons showPrevious={showPrevious} showNext={showNext} />}
      {previous && <LoadAhead key={previous.id} src={previous.src} />}
      {next && <LoadAhead key={next.id} src={next.src} />}
      <ZoomBar
        scale={scale}
        disabled={!natural}
        zoomIn={zoomIn}
        zoomOut={zoomOut}
        fit={fitAndReturn}
      />
    </>
  );
}
