import { useLocale } from "@/renderer/i18n/locale";
import { getMarkdownMessages } from "../markdownMessages";
import { buildBilibiliPlayerSrc, DEFAULT_VIDEO_LABEL } from "./bilibili";

interface BilibiliEmbedPlayerProps {
  bvid: string;
  label: string;
}

const box = "my-4 aspect-video w-full max-w-3xl rounded-lg border";

/** The platform's own player. It can stand within a paragraph. */
export function BilibiliEmbedPlayer({ bvid, label }: BilibiliEmbedPlayerProps) {
  const text = getMarkdownMessages(useLocale().locale);
  const src = buildBilibiliPlayerSrc(bvid);
  if (!src) {
    return (
      <span
        role="status"
        className={`grid place-items-center bg-surface-secondary text-soft-foreground text-xs ${box}`}
      >
        {text.videoFailed}
      </span>
    );
  }
  return (
    <iframe
      src={src}
      title={label.trim() || DEFAULT_VIDEO_LABEL}
      allow="fullscreen"
      loading="lazy"
      referrerPolicy="strict-origin-when-cross-origin"
      className={`block bg-surface ${box}`}
    />
  );
}
