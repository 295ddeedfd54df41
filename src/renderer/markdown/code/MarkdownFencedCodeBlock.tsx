import { memo, useMemo } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { CopyButton } from "@/renderer/kit/CopyButton";
import { cn } from "@/renderer/kit/classes";
import { getMarkdownMessages } from "../markdownMessages";
import "./codeColours.css";
import { ColouredCode } from "./ColouredCode";
import { isPlainTextFenceLanguage, resolveFenceLanguage } from "./fenceLanguage";

interface CopyCodeButtonProps {
  label: string;
  className?: string;
}

function codeBeside(button: Element) {
  return button.closest("[data-markdown-block]")?.querySelector("pre")?.textContent ?? "";
}

/** Copies the code of its block. It does not take it, so as not to be drawn with each new line. */
const CopyCodeButton = memo(function CopyCodeButton({ label, className }: CopyCodeButtonProps) {
  return (
    <CopyButton
      text={codeBeside}
      label={label}
      copiedLabel={getMarkdownMessages(useLocale().locale).copied}
      className={cn("size-11 sm:size-7 [&_svg]:size-3.5", className)}
    />
  );
});

function MarkdownPlainTextFenceBlock({ code }: { code: string }) {
  const text = getMarkdownMessages(useLocale().locale);
  return (
    <div
      data-markdown-block="code"
      className="relative mt-4 overflow-hidden rounded-lg border bg-muted/40 first:mt-0"
    >
      <CopyCodeButton label={text.copy} className="absolute top-2 right-2" />
      <pre className="wrap-anywhere whitespace-pre-wrap py-3 pr-11 pl-4 font-sans">{code}</pre>
    </div>
  );
}

interface MarkdownFencedCodeBlockProps {
  /** As the fence names it. */
  language: string | null;
  code: string;
}

/** Code in colours, with its language and a button that copies it. Plain text stands in a box. */
export function MarkdownFencedCodeBlock({ language, code }: MarkdownFencedCodeBlockProps) {
  const text = getMarkdownMessages(useLocale().locale);
  const resolved = useMemo(() => resolveFenceLanguage(language, code), [language, code]);
  if (isPlainTextFenceLanguage(resolved.language))
    return <MarkdownPlainTextFenceBlock code={code} />;
  return (
    <div data-markdown-block="code" className="mt-4 min-w-0 first:mt-0">
      <div className="flex min-h-8 items-center justify-between select-none rounded-t-lg border border-b-0 bg-surface-hover/50 pr-1.5 pl-4 font-mono text-[0.6875rem] text-muted-foreground uppercase">
        <span className="truncate">
          {resolved.language}
          {resolved.inferred && ` · ${text.inferred}`}
        </span>
        <CopyCodeButton label={text.copyCode} />
      </div>
      <pre
        data-code={resolved.language ?? ""}
        className="overflow-x-auto rounded-b-lg border bg-surface-secondary px-4 py-[0.9375rem] font-mono text-sm/[1.68]"
      >
        <code>
          <ColouredCode code={code} language={resolved.language} />
        </code>
      </pre>
    </div>
  );
}
