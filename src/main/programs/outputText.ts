/**
 * The text that a program has written. What is no UTF-8 comes from a Chinese Windows, many of whose
 * programs write as it did before Unicode.
 */
export function outputText(
  bytes: Uint8Array,
  platform: NodeJS.Platform = process.platform,
  locale = Intl.DateTimeFormat().resolvedOptions().locale,
): string {
  const isChinese = platform === "win32" && locale.startsWith("zh");
  try {
    // The end may be cut in the middle of a letter.
    return new TextDecoder("utf-8", { fatal: isChinese, ignoreBOM: true }).decode(bytes, {
      stream: isChinese,
    });
  } catch {
    return new TextDecoder(/Hant|TW|HK|MO/.test(locale) ? "big5" : "gb18030").decode(bytes);
  }
}
