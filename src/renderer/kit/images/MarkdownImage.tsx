import type { ComponentProps } from "react";
import { cn } from "../classes";
import { useHostOutside } from "./displaySource";
import { useMarkdownImageLightboxTrigger } from "./gallery";
import { Picture } from "./Picture";

interface MarkdownImageLightboxTriggerProps extends ComponentProps<"button"> {
  src: string;
  alt: string;
}

/** Whatever stands inside, pressed, opens the picture in the viewer. */
export function MarkdownImageLightboxTrigger({
  src,
  alt,
  className,
  ...props
}: MarkdownImageLightboxTriggerProps) {
  const open = useMarkdownImageLightboxTrigger(src, alt);
  return (
    <button type="button" className={cn("cursor-zoom-in", className)} onClick={open} {...props} />
  );
}

const layouts = {
  inline: "inline-block max-w-full align-middle",
  block: "block w-fit max-w-full",
  fill: "block size-full",
};

interface MarkdownImageProps extends ComponentProps<typeof Picture> {
  layout?: keyof typeof layouts;
}

/** A picture of a text that opens in the viewer, unless it lies outside the service. */
export function MarkdownImage({ src, alt, layout = "inline", ...props }: MarkdownImageProps) {
  if (useHostOutside(src)) return <Picture src={src} alt={alt} {...props} />;
  return (
    <MarkdownImageLightboxTrigger src={src} alt={alt} className={layouts[layout]}>
      <Picture src={src} alt={alt} {...props} />
    </MarkdownImageLightboxTrigger>
  );
}
