import type { SyntheticEvent } from "react";
import type { FeedMediaPreview } from "@/renderer/client/events/feedEvents";
import { cn } from "@/renderer/kit/classes";
import { MarkdownImageLightboxProvider } from "@/renderer/kit/images/gallery";
import { MarkdownImage } from "@/renderer/kit/images/MarkdownImage";

const MOST_SHOWN = 9;

function mediaColumns(count: number) {
  if (count === 1) return 1;
  return count === 2 || count === 4 ? 2 : 3;
}

/** What is pressed here is not meant for the card around. */
const keepHere = (event: SyntheticEvent) => event.stopPropagation();

/** The pictures of an event, as its card in the feed shows them. */
export function FeedEventMediaGrid({ mediaPreview }: { mediaPreview?: FeedMediaPreview | null }) {
  const images = mediaPreview?.images.slice(0, MOST_SHOWN) ?? [];
  if (!mediaPreview || images.length === 0) return null;
  const isAlone = images.length === 1;
  const hidden = mediaPreview.total - images.length;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps presses from going further
    <div
      onClick={keepHere}
      onKeyDown={keepHere}
      style={{ gridTemplateColumns: `repeat(${mediaColumns(images.length)}, 1fr)` }}
      className="grid w-full max-w-69 gap-1"
    >
      <MarkdownImageLightboxProvider sourceKey={images.map(({ url }) => url).join("|")}>
        {images.map(({ id, url, alt }, index) => (
          <div
            key={id}
            className={cn(
              "relative overflow-hidden rounded-lg bg-muted",
              !isAlone && "aspect-square",
            )}
          >
            <MarkdownImage
              src={url}
              alt={alt}
              layout="fill"
              loading="lazy"
              className={cn("w-full object-cover", isAlone ? "max-h-60" : "h-full")}
            />
            {hidden > 0 && index === images.length - 1 && (
              <span className="pointer-events-none absolute inset-0 grid place-items-center bg-black/48 text-lg text-white">
                +{hidden}
              </span>
            )}
          </div>
        ))}
      </MarkdownImageLightboxProvider>
    </div>
  );
}
