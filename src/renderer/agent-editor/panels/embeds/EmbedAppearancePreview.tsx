import { SendHorizontal } from "lucide-react";
import type { CSSProperties } from "react";
import { cn } from "@/renderer/kit/classes";
import { type EmbedTheme, expandHex3, readableTextOnAccent } from "./embedTheme";

// The visitors' page has colours of its own, whatever this client looks like.
const LIGHT = {
  "--page": "#fafafa",
  "--bar": "#ffffff",
  "--ink": "#18181b",
  "--soft": "#3f3f46",
  "--faint": "#71717a",
  "--line": "#e4e4e7",
  "--reply": "#ffffff",
  "--code": "#f4f4f5",
  "--code-ink": "#3f3f46",
  "--welcome": "#ffffff",
  "--welcome-ink": "#18181b",
  "--welcome-line": "#e4e4e7",
};
const DARK: typeof LIGHT = {
  "--page": "#0a0a0b",
  "--bar": "#00000066",
  "--ink": "#e4e4e7",
  "--soft": "#d4d4d8",
  "--faint": "#86efac99",
  "--line": "#ffffff1a",
  "--reply": "#ffffff0d",
  "--code": "#00000066",
  "--code-ink": "#dcfce7",
  "--welcome": "#22c55e1a",
  "--welcome-ink": "#dcfce7",
  "--welcome-line": "#22c55e40",
};
const DARK_LINK = "#86efac";

const bubbleBodyClass = {
  comfortable: {
    sm: "text-xs leading-[1.7]",
    md: "text-sm leading-[1.65]",
    lg: "text-base leading-[1.7]",
  },
  compact: { sm: "text-xs leading-5", md: "text-xs leading-6", lg: "text-sm leading-6" },
};
const titleClass = {
  comfortable: { sm: "text-sm", md: "text-sm", lg: "text-base" },
  compact: { sm: "text-xs", md: "text-xs", lg: "text-sm" },
};
const textareaTextClass = { sm: "text-sm", md: "text-base sm:text-sm", lg: "text-base" };

interface EmbedAppearancePreviewProps {
  theme: EmbedTheme;
  title: string;
  welcomeMessage: string;
}

/** What visitors will see once the embed is saved. */
export function EmbedAppearancePreview(props: EmbedAppearancePreviewProps) {
  const { theme, title, welcomeMessage } = props;
  const { appearance, accentColor, density, fontScale, showBranding } = theme;
  const isLight = appearance === "light";
  const isCompact = density === "compact";
  // What is no colour is drawn as none.
  const accent = expandHex3(accentColor.trim());
  const colors = {
    ...(isLight ? LIGHT : DARK),
    "--accent-drawn": accent,
    "--accent-ink": readableTextOnAccent(accentColor),
    "--link-drawn": isLight ? accent : DARK_LINK,
  } as CSSProperties;
  const bubble = cn(
    "wrap-anywhere whitespace-pre-wrap rounded-xl",
    isCompact ? "px-3 py-1.5" : "px-4 py-2.5",
    bubbleBodyClass[density][fontScale],
  );

  return (
    <figure className="grid min-w-0 grid-cols-1 content-start gap-2">
      <figcaption className="text-muted-foreground text-xs/5">
        外观预览（随左侧选项与欢迎语变化；保存后线上访客看到相同样式）
      </figcaption>
      <div
        style={colors}
        className="flex min-h-90 flex-col overflow-hidden rounded-xl border border-(--line) bg-(--page) text-(--ink) shadow-card"
      >
        <div
          className={cn(
            "border-(--line) border-b bg-(--bar)",
            isCompact ? "px-3 py-2" : "px-4 py-3",
          )}
        >
          {showBranding && (
            <p className="font-mono text-(--faint) text-[10px]/4 uppercase tracking-[0.2em]">
              Zavik 网页现场
            </p>
          )}
          <p
            className={cn(
              "truncate font-semibold",
              showBranding && "mt-1",
              titleClass[density][fontScale],
            )}
          >
            {title || "数字员工"}
          </p>
        </div>
        <div
          className={cn(
            "flex flex-1 flex-col overflow-y-auto",
            isCompact ? "gap-3 p-3" : "gap-4 p-4",
          )}
        >
          <p
            className={cn(
              bubble,
              "border border-(--welcome-line) bg-(--welcome) text-(--welcome-ink)",
              isLight && "border-l-(--accent-drawn) border-l-3 shadow-xs",
            )}
          >
            {welcomeMessage.trim() || "你好，我是 Zavik 数字员工。请告诉我你的需求。"}
          </p>
          <p
            className={cn(
              bubble,
              "max-w-[82%] self-end rounded-tr-sm bg-(--accent-drawn) text-(--accent-ink)",
            )}
          >
            这是一条用户消息示例。
          </p>
          <div
            className={cn(
              bubble,
              "max-w-[88%] self-start whitespace-normal rounded-tl-sm border border-(--line) bg-(--reply) text-(--soft)",
            )}
          >
            <p>
              这是助手回复的<strong className="font-semibold text-(--ink)">预览</strong>
              ：支持列表、行内{" "}
              <code className="rounded-sm bg-(--code) px-1 py-px font-mono text-(--code-ink) text-[0.92em]">
                code
              </code>{" "}
              与{" "}
              <a
                href="https://example.com/"
                className="font-semibold text-(--link-drawn) underline underline-offset-2"
              >
                链接
              </a>
              。
            </p>
            <ul className="mt-2 list-disc pl-5 marker:text-(--faint)">
              <li>要点一</li>
              <li>要点二</li>
            </ul>
          </div>
        </div>
        <div
          aria-hidden
          className="pointer-events-none flex items-center gap-2 border-(--line) border-t bg-(--bar) p-3"
        >
          <span
            className={cn(
              "flex-1 rounded-lg border border-(--line) px-3 py-1.5 text-(--faint)",
              textareaTextClass[fontScale],
            )}
          >
            输入区预览…
          </span>
          <span className="grid size-9 place-items-center rounded-lg bg-(--accent-drawn) text-(--accent-ink) opacity-50">
            <SendHorizontal />
          </span>
        </div>
      </div>
    </figure>
  );
}
