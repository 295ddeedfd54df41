import { ImageIcon } from "lucide-react";
import { MarkdownImageLightboxProvider } from "@/renderer/kit/images/gallery";
import { MarkdownImage } from "@/renderer/kit/images/MarkdownImage";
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

function GeneratedImage({ asset }: { asset: AgentImageAsset }) {
  const { status, prompt, modelName, mediaUrl, width, height, error } = asset;
  if (status === "failed") {
    return (
      <p className="self-start rounded-lg border border-destructive/28 bg-destructive/6 px-3 py-2">
        {error || prompt}
      </p>
    );
  }
  return (
    <figure className="grid max-w-full gap-1">
      <MarkdownImage
        src={mediaUrl}
        alt={prompt}
        title={prompt}
        layout="block"
        loading="lazy"
        width={width}
        height={height}
        className="h-auto max-h-80 w-auto rounded-lg"
      />
      <figcaption className="text-muted-foreground text-xs">{modelName}</figcaption>
    </figure>
  );
}

/** The pictures that an agent has made. */
export function GeneratedImages({ assets }: { assets: AgentImageAsset[] }) {
  return (
    <MarkdownImageLightboxProvider sourceKey={assets.map(({ id }) => id).join("|")}>
      <div className="flex flex-wrap gap-3">
        {assets.map((asset) => (
          <GeneratedImage key={asset.id} asset={asset} />
        ))}
      </div>
    </MarkdownImageLightboxProvider>
  );
}
