import { Check, Copy } from "lucide-react";
import { type ComponentProps, type ReactNode, useEffect, useState } from "react";
import { getCommonMessages } from "@/renderer/i18n/common";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { IconButton } from "./IconButton";
import { toast } from "./toast";

/** Puts a text into the clipboard. When that fails the user is told, and the answer is false. */
export async function copyText(text: string, failure?: string) {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch (error) {
    console.warn("[clipboard]", error);
    toast.error(failure ?? getCommonMessages(readStoredLocale()).copyFail);
    return false;
  }
}

interface CopyButtonProps extends Omit<ComponentProps<typeof IconButton>, "children" | "onClick"> {
  /** A function reads the text only when it is copied; it gets the button. */
  text: string | ((button: Element) => string);
  copiedLabel: string;
  /** How long the button says that the text is copied. */
  copiedForMs?: number;
  /** Stands beside the icon. */
  children?: (label: string) => ReactNode;
}

export function CopyButton(props: CopyButtonProps) {
  const { text, label, copiedLabel, copiedForMs = 2000, children, ...button } = props;
  const [copied, setCopied] = useState(false);
  const shownLabel = copied ? copiedLabel : label;

  useEffect(() => {
    if (!copied) return;
    const end = setTimeout(setCopied, copiedForMs, false);
    return () => clearTimeout(end);
  }, [copied, copiedForMs]);

  return (
    <IconButton
      size="icon-xs"
      label={shownLabel}
      onClick={async ({ currentTarget }) =>
        setCopied(await copyText(typeof text === "string" ? text : text(currentTarget)))
      }
      {...button}
    >
      {copied ? <Check className="text-success" /> : <Copy />}
      {children?.(shownLabel)}
    </IconButton>
  );
}
