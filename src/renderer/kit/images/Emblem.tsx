import { type ReactNode, useState } from "react";
import { cn } from "../classes";

/** As many as the photographs of telephones have. Many emblems stand on one screen, each drawn anew. */
const MOST_POINTS = 16_000_000;

interface EmblemProps {
  src: string | null | undefined;
  className: string;
  /** Stands where there is no picture, or none that can be shown. */
  children: ReactNode;
}

/**
 * The picture that stands for a person, an agent or a plugin, beside its name. Whoever has chosen it
 * may have chosen a huge one, so nothing of it is drawn before its size is known.
 */
export function Emblem({ src, className, children }: EmblemProps) {
  const [judged, setJudged] = useState<{ src: string; isShown: boolean }>();
  if (!src) return children;
  const isJudged = judged?.src === src;
  if (isJudged && !judged.isShown) return children;

  const judge = ({ naturalWidth, naturalHeight }: HTMLImageElement) => {
    if (!isJudged) setJudged({ src, isShown: naturalWidth * naturalHeight <= MOST_POINTS });
  };
  return (
    <img
      // One that the page has kept is there at once, and shows in the first frame.
      ref={(image) => {
        if (image?.complete) judge(image);
      }}
      // Of hundreds in a list, only those that come near the visible part are asked for.
      loading="lazy"
      src={src}
      alt=""
      referrerPolicy="no-referrer"
      className={cn(className, !isJudged && "invisible")}
      onLoad={(event) => judge(event.currentTarget)}
      onError={() => setJudged({ src, isShown: false })}
    />
  );
}
