import { isUtf8 } from "node:buffer";

/** A byte order mark. */
const MARK = "\uFEFF";

/** In this order, since nearly every text would also be one in the last. */
const ENCODINGS = ["utf-8", "gb18030"] as const;

type Encoding = (typeof ENCODINGS)[number] | "utf-16le";

function isIn(encoding: Encoding, bytes: Uint8Array): boolean {
  try {
    // Of a long file there is only the start, which may end in the middle of a letter.
    new TextDecoder(encoding, { fatal: true }).decode(bytes, { stream: true });
    return true;
  } catch {
    return false;
  }
}

/** Undefined for what is no text. */
function encodingOf(bytes: Uint8Array): Encoding | undefined {
  if (isUtf8(bytes)) return "utf-8";
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return "utf-16le";
  return ENCODINGS.find((encoding) => isIn(encoding, bytes));
}

/** The text of a file, with its mark and line ends. Chinese ones from before Unicode are still about. */
export const textOfFile = (bytes: Uint8Array): string =>
  new TextDecoder(encodingOf(bytes), { ignoreBOM: true }).decode(bytes);

/** The letters that GBK has, each with its two bytes. */
function gbkLetters(): Map<string, number[]> {
  const pairs: number[][] = [];
  // One letter is there twice, and everybody writes it by the lower bytes.
  for (let lead = 0xfe; lead > 0x80; lead--) {
    for (let trail = 0xfe; trail >= 0x40; trail--) if (trail !== 0x7f) pairs.push([lead, trail]);
  }
  const letters = new TextDecoder("gb18030").decode(Uint8Array.from(pairs.flat()));
  return new Map(Array.from(letters, (letter, index) => [letter, pairs[index] as number[]]));
}

function inGbk(text: string): Uint8Array {
  const letters = gbkLetters();
  const bytes = Array.from(text, (letter) => {
    const found = letter < "\x80" ? [letter.charCodeAt(0)] : letters.get(letter);
    if (!found) throw new Error(`The file is in GBK, which has no ${letter}`);
    return found;
  });
  return Uint8Array.from(bytes.flat());
}

/** UTF-8 without a mark or Windows' line ends, as nearly all files are. */
const isPlain = (bytes: Buffer) => isUtf8(bytes) && bytes[0] !== 0xef && !bytes.includes("\r");

/** A text as it is to stand in a file in place of another one: whose programs go on to read it. */
export function inPlaceOf(replaced: Buffer, text: string): Uint8Array {
  // Taking a long text apart takes longer than writing it.
  if (isPlain(replaced)) return new TextEncoder().encode(text);
  const encoding = encodingOf(replaced);
  if (!encoding && text.includes("\uFFFD")) {
    throw new Error("Not a text file: what could not be read of it would be lost");
  }
  const before = textOfFile(replaced);
  const mark = before.startsWith(MARK) && !text.startsWith(MARK) ? MARK : "";
  const hasOtherEnds = /^[^\n]*\r\n/.test(before) && !text.includes("\r");
  const whole = mark + (hasOtherEnds ? text.replaceAll("\n", "\r\n") : text);
  if (encoding === "gb18030") return inGbk(whole);
  return Buffer.from(whole, encoding === "utf-16le" ? encoding : "utf-8");
}
