import { execFile } from "node:child_process";
import { promisify } from "node:util";

/** By the numbers that Windows has for them. */
const ENCODINGS: Record<string, string> = { 936: "gb18030", 950: "big5" };

const CODE_PAGES = "HKLM\\SYSTEM\\CurrentControlSet\\Control\\Nls\\CodePage";

/** A Windows that speaks English with its user may still be a Chinese one for programs from before Unicode. */
async function earlierEncoding(): Promise<string> {
  const order = ["query", CODE_PAGES, "/v", "OEMCP"];
  const { stdout } = await promisify(execFile)("reg", order, { timeout: 5000, windowsHide: true });
  return ENCODINGS[/REG_SZ\s+(\d+)/.exec(stdout)?.[1] ?? ""] ?? "utf-8";
}

/** The text that a program has written. On Windows, many still write as they did before Unicode. */
export async function outputText(
  bytes: Uint8Array,
  platform: NodeJS.Platform = process.platform,
): Promise<string> {
  const read = (encoding = "utf-8") => new TextDecoder(encoding, { ignoreBOM: true }).decode(bytes);
  if (platform !== "win32") return read();
  try {
    // The end may be cut in the middle of a letter.
    const exact = new TextDecoder("utf-8", { fatal: true, ignoreBOM: true });
    return exact.decode(bytes, { stream: true });
  } catch {
    return read(await earlierEncoding().catch(() => undefined));
  }
}
