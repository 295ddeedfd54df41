import { useEffect, useState } from "react";

/** Puts a text into the clipboard, and says for a moment that it is there. */
export function useCopying(shownForMs: number) {
  const [copied, setCopied] = useState(false);

  useEffect(() => {
    if (!copied) return;
    const end = setTimeout(setCopied, shownForMs, false);
    return () => clearTimeout(end);
  }, [copied, shownForMs]);

  async function copy(text: string) {
    try {
      await navigator.clipboard.writeText(text);
      setCopied(true);
    } catch (error) {
      console.error("Failed to copy:", error);
    }
  }

  return { copied, copy };
}
