import { ImageIcon } from "lucide-react";
import { Picture } from "@/renderer/kit/images/Picture";
import type { AgentImageAsset } from "./imageAssets";

/** Holds the place of a picture while it is made. */
export function PendingImage({ aspectRatio }: { aspectRatio: string }) {
  return (
    <div
      aria-hidden
      style={{ aspectRatio }}
      className="grid max-h-80 w-60 max-w-full animate-breathe place-items-center rounded-lg bg-muted text-faint"
    >
      <ImageIcon className="size-6" />
    </div>
  );
}

/** The pictures that an agent has made. */
export function GeneratedImages({ assets }: { assets: AgentImageAsset[] }) {
  return (
    <div className="flex flex-wrap gap-3">
      {assets.map(({ id, status, prompt, modelName, mediaUrl, width, height, error }) => (
        <figure key={id} className="grid max-w-full gap-1">
          {status === "failed" ? (
            <p className="rounded-lg border border-destructive/28 bg-destructive/6 px-3 py-2">
              {error || prompt}
            </p>
          ) : (
            <Picture
              src={mediaUrl}
              alt={prompt}
              title={prompt}
              loading="lazy"
              width={width}
              height={height}
              className="h-auto max-h-80 w-auto rounded-lg"
            />
          )}
          {modelName && (
            <figcaption className="text-muted-foreground text-xs">{modelName}</figcaption>
          )}
        </figure>
      ))}
    </div>
  );
}
