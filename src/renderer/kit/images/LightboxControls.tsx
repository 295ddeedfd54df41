import { ChevronLeft, ChevronRight, Download, Minus, Plus, X } from "lucide-react";
import type { RefObject } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "../action";
import { Button } from "../Button";
import { IconButton } from "../IconButton";
import { SpokenStatus } from "../Status";
import { Tooltip } from "../Tooltip";
import { getLightboxMessages } from "./lightboxMessages";
import { savePicture } from "./savePicture";
import { LIGHTBOX_MAX_SCALE, LIGHTBOX_MIN_SCALE, type Size } from "./zoom";

interface SaveButtonProps {
  title: string;
  /** Undefined until the picture can be saved. */
  address: string | undefined;
}

function SaveButton({ title, address }: SaveButtonProps) {
  const text = getLightboxMessages(useLocale().locale);
  const saving = useAction();
  return (
    <>
      <Button
        variant="ghost"
        size="sm"
        aria-label={text.download}
        disabled={!address}
        focusableWhenDisabled
        busy={saving.busy}
        onClick={() => address && saving.run(() => savePicture(address, title))}
      >
        <Download />
        <span className="hidden sm:inline">{text.downloadShort}</span>
      </Button>
      {Boolean(saving.error) && (
        <SpokenStatus className="fixed inset-x-0 bottom-20 text-center text-destructive text-xs">
          {text.downloadFailed}
        </SpokenStatus>
      )}
    </>
  );
}

interface LightboxHeadProps {
  title: string;
  position: string | null;
  natural: Size | undefined;
  address: string | undefined;
  closeButton: RefObject<HTMLButtonElement | null>;
  onClose(): void;
}

export function LightboxHead(props: LightboxHeadProps) {
  const { position, natural, address } = props;
  const text = getLightboxMessages(useLocale().locale);
  const title = props.title || text.untitled;
  const size = natural ? `${natural.width} × ${natural.height}` : text.untitled;
  return (
    <header className="absolute inset-x-0 top-0 flex h-16 items-center gap-1 pr-[calc(1rem+var(--window-controls-end))] pl-[calc(1rem+var(--window-controls-start))]">
      <div className="mr-auto min-w-0">
        <b className="block truncate" title={title}>
          {title}
        </b>
        <p className="truncate text-muted-foreground text-xs tabular-nums">
          {position ? `${size} · ${position}` : size}
        </p>
      </div>
      <SaveButton key={address} title={title} address={natural && address} />
      <Tooltip text={text.closeTitle} side="bottom">
        <Button
          ref={props.closeButton}
          variant="ghost"
          size="icon-sm"
          aria-label={text.close}
          onClick={props.onClose}
        >
          <X />
        </Button>
      </Tooltip>
    </header>
  );
}

interface PageButtonsProps {
  /** Missing at the first picture. */
  showPrevious: (() => void) | undefined;
  /** Missing at the last one. */
  showNext: (() => void) | undefined;
}

export function PageButtons({ showPrevious, showNext }: PageButtonsProps) {
  const text = getLightboxMessages(useLocale().locale);
  return (
    <>
      <IconButton
        label={text.previous}
        size="icon-lg"
        className="absolute top-1/2 left-4 -translate-y-1/2"
        disabled={!showPrevious}
        onClick={showPrevious}
      >
        <ChevronLeft />
      </IconButton>
      <IconButton
        label={text.next}
        size="icon-lg"
        className="absolute top-1/2 right-4 -translate-y-1/2"
        disabled={!showNext}
        onClick={showNext}
      >
        <ChevronRight />
      </IconButton>
    </>
  );
}

interface ZoomBarProps {
  scale: number;
  /** There is no picture yet. */
  disabled: boolean;
  zoomIn(): void;
  zoomOut(): void;
  fit(): void;
}

export function ZoomBar({ scale, disabled, zoomIn, zoomOut, fit }: ZoomBarProps) {
  const text = getLightboxMessages(useLocale().locale);
  return (
    <div className="absolute bottom-5 left-1/2 flex -translate-x-1/2 items-center gap-1 rounded-xl bg-popover p-1 shadow-popover">
      <IconButton
        label={text.zoomOut}
        disabled={disabled || scale <= LIGHTBOX_MIN_SCALE}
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
          onClick={fit}
        >
          {scale === LIGHTBOX_MIN_SCALE ? text.fitShort : `${Math.round(scale * 100)}%`}
        </Button>
      </Tooltip>
      <IconButton
        label={text.zoomIn}
        disabled={disabled || scale >= LIGHTBOX_MAX_SCALE}
        onClick={zoomIn}
      >
        <Plus />
      </IconButton>
    </div>
  );
}
