import { ArrowUpRight, ImageOff } from "lucide-react";
import { type ComponentProps, useEffect, useRef, useState } from "react";
import { cn } from "../classes";
import { whenNear } from "../nearView";
import { useDisplayMarkdownImageSrc, useHostOutside } from "./displaySource";
import type { Size } from "./zoom";

/** False until the element comes near the visible part of the page, when it is to wait for that. */
function useNearView(wait: boolean) {
  const element = useRef<HTMLSpanElement>(null);
  const [near, setNear] = useState(!wait);
  useEffect(() => {
    if (!near && element.current) return whenNear(element.current, () => setNear(true));
  }, [near]);
  return { near, element };
}

const WAITING = "animate-breathe rounded-lg bg-muted";
const NAMED =
  "inline-flex max-w-full items-center justify-center gap-1.5 overflow-hidden rounded-lg bg-muted px-2 py-1 text-muted-foreground text-xs";

/** What most pictures in texts come near to. */
export const USUAL_SIZE: Size = { width: 1200, height: 800 };

interface PictureProps extends Omit<ComponentProps<"img">, "src" | "alt"> {
  src: string;
  alt: string;
  /** The size whose place is held until the picture's own is known. */
  heldSize?: Size;
}

/**
 * A picture that the service or this computer keeps, also behind the sign-in. It holds its place while
 * it is on its way and says so when it cannot be had. One from outside is only named, and opens there.
 */
export function Picture(props: PictureProps) {
  const { src, alt, className, loading, heldSize, onLoad, onError, ...others } = props;
  const { near, element } = useNearView(loading === "lazy");
  const hostOutside = useHostOutside(src);
  const address = useDisplayMarkdownImageSrc(near && !hostOutside ? src : undefined);
  const [broken, setBroken] = useState("");
  const [arrived, setArrived] = useState("");
  const held = heldSize && {
    width: heldSize.width,
    aspectRatio: `${heldSize.width} / ${heldSize.height}`,
  };

  if (hostOutside) {
    return (
      <a href={src} target="_blank" rel="noreferrer" title={src} className={cn(NAMED, className)}>
        {alt && <span className="truncate">{alt}</span>}
        <b className="shrink-0 font-medium">{hostOutside}</b>
        <ArrowUpRight className="size-3.5 shrink-0" aria-hidden />
      </a>
    );
  }
  if (address === undefined) {
    return (
      <span
        ref={element}
        role="img"
        aria-label={alt}
        aria-busy
        className={cn(
          "inline-block h-40 min-h-5 w-60 max-w-full",
          // Far from the view it would breathe for as long as the page stands.
          near ? WAITING : "rounded-lg bg-muted",
          className,
        )}
        style={held}
      />
    );
  }
  if (address === null || address === broken) {
    return (
      <span role="img" aria-label={alt} className={cn(NAMED, className)}>
        <ImageOff className="size-3.5" />
        {alt && <span className="truncate">{alt}</span>}
      </span>
    );
  }
  return (
    <img
      {...others}
      src={address}
      alt={alt}
      loading={loading}
      className={cn(held && arrived !== address && WAITING, className)}
      style={arrived === address ? undefined : held}
      onLoad={(event) => {
        setArrived(address);
        onLoad?.(event);
      }}
      onError={(event) => {
        setBroken(address);
        onError?.(event);
      }}
    />
  );
}
