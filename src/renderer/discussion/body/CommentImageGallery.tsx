import { X } from "lucide-react";
import { cn } from "@/renderer/kit/classes";
import { MarkdownImage } from "@/renderer/kit/images/MarkdownImage";
import type { HostedImage } from "./hostedImages";

interface CommentImageGalleryProps {
  images: readonly HostedImage[];
  /** Lets them be taken out of a comment that is being written. */
  onRemove?: { label: string; remove(url: string): void };
}

/** The pictures of a comment: one alone in its own shape, several as tiles. */
export function CommentImageGallery({ images, onRemove }: CommentImageGalleryProps) {
  const isAlone = images.length === 1;
  return (
    <div
      className={cn(
        "w-fit max-w-full sm:max-w-64 sm:in-data-[density=default]:max-w-80",
        !isAlone && "grid w-56 grid-cols-2 gap-1.5 sm:w-64 sm:in-data-[density=default]:w-80",
      )}
    >
      {images.map(({ url, alt }, index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: the same picture may stand there twice
          key={`${url} ${index}`}
          className={cn(
            "relative overflow-hidden rounded-lg border",
            !isAlone && "aspect-square",
            // Room for the button on the smallest picture.
            onRemove && "min-h-7 min-w-7",
          )}
        >
          <MarkdownImage
            src={url}
            alt={alt}
            layout={isAlone ? "block" : "fill"}
            className={
              isAlone
                ? "block max-h-44 max-w-full sm:max-h-52 sm:in-data-[density=default]:max-h-64"
                : "size-full object-cover"
            }
          />
          {onRemove && (
            <button
              type="button"
              aria-label={onRemove.label}
              title={onRemove.label}
              className="absolute top-1 right-1 grid size-5 place-items-center rounded-full bg-foreground/70 text-background hover:bg-foreground"
              onClick={() => onRemove.remove(url)}
            >
              <X className="size-3 stroke-2" />
            </button>
          )}
        </div>
      ))}
    </div>
  );
}
