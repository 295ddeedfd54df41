import { isUtf8 } from "node:buffer";
import { diffComm } from "node-diff3";

/** A byte order mark. */
const MARK = "\uFEFF";

/** What stands for a letter that cannot be read. */
const GAP = "\uFFFD";

type Encoding = "utf-8" | "utf-16le" | "gb18030";

/** Of a long file there is only the start, which may end in the middle of a letter. */
const gapsIn = (bytes: Uint8Array, encoding: Encoding) =>
  new TextDecoder(encoding).decode(bytes, { stream: true }).split(GAP).length;

/** Programs cut letters in two, so a text need not be without a gap. Bytes of zero are in no text. */
function encodingOf(bytes: Buffer): Encoding {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return "utf-16le";
  if (isUtf8(bytes) || bytes.includes(0)) return "utf-8";
  return gapsIn(bytes, "gb18030") < gapsIn(bytes, "utf-8") ? "gb18030" : "utf-8";
}

/** The text of a file, with its mark and line ends. Chinese ones from before Unicode are still about. */
export const textOfFile = (bytes: Buffer): string =>
  new TextDecoder(encodingOf(bytes), { ignoreBOM: true }).decode(bytes);

/**
 * The letters that GBK has, and those of GB18030 that stand in a file already, each with its bytes as a text
 * in Latin-1.
 */
function gbkLetters(file: Buffer): Map<string, string> {
  const decoder = new TextDecoder("gb18030");
  const letters = new Map<string, string>();
  const add = (bytes: Buffer) => letters.set(decoder.decode(bytes), bytes.toString("latin1"));
  // One letter is there twice, and everybody writes it by the lower bytes.
  for (let lead = 0xfe; lead > 0x80; lead--) {
    for (let trail = 0xfe; trail >= 0x40; trail--) if (trail !== 0x7f) add(Buffer.of(lead, trail));
  }
  for (const [letter] of file.toString("latin1").matchAll(/[\x81-\xfe](?:\d[\x81-\xfe]\d|.)/gs)) {
    if (letter.length === 4) add(Buffer.from(letter, "latin1"));
  }
  return letters;
}

/** Writes new lines for a file that its programs read so. */
function writerFor(file: Buffer, encoding: Encoding): (text: string) => Buffer {
  if (encoding !== "gb18030") return (text) => Buffer.from(text, encoding);
  const letters = gbkLetters(file);
  const bytesOf = (letter: string) => {
    const bytes = letters.get(letter);
    if (!bytes) throw new Error(`The file is in GBK, which has no ${letter}`);
    return bytes;
  };
  return (text) => Buffer.from(text.replace(/[^\0-\x7f]/gu, bytesOf), "latin1");
}

/** The lines of a file, each with its end. In GB18030, too, that byte is nothing but an end. */
function linesOf(file: Buffer, encoding: Encoding): Buffer[] {
  const width = encoding === "utf-16le" ? 2 : 1;
  const lines: Buffer[] = [];
  let start = 0;
  for (let at = 0; at < file.length; at += width) {
    if (file[at] !== 0x0a || (width === 2 && file[at + 1] !== 0)) continue;
    lines.push(file.subarray(start, at + width));
    start = at + width;
  }
  return start === file.length ? lines : [...lines, file.subarray(start)];
}

/** UTF-8 without a mark or Windows' line ends, as nearly all files are. Any text can take its place as it is. */
export const isPlain = (file: Buffer) => isUtf8(file) && file[0] !== 0xef && !file.includes("\r");

/** The lines of a text, whatever ends they have. */
const linesIn = (text: string) => text.replace(/\r+\n/g, "\n").split(/(?<=\n)/);

/** The bytes of each new line that has stood in the file before; `bytes` are those of the old lines. */
function keptBytes(bytes: Buffer[], before: string[], after: string[]): (Buffer | undefined)[] {
  const known = new Map(before.map((line, at) => [line, bytes[at]]));
  if (known.size === new Set(bytes.map((line) => line.toString("latin1"))).size) {
    return after.map((line) => known.get(line));
  }
  // Some lines read the same but have other bytes, so their place has to tell which is which. In long files
  // that takes seconds.
  let at = 0;
  return diffComm(before, after).flatMap(({ common, buffer1, buffer2 }) => {
    const start = at;
    at += (common ?? buffer1).length;
    return common ? bytes.slice(start, at) : buffer2.map(() => undefined);
  });
}

/**
 * A text as it is to stand in place of a file whose programs go on to read it. Lines that are as before
 * keep their bytes, whatever these are; new ones are written like the others.
 */
export function inPlaceOf(file: Buffer, text: Buffer): Buffer {
  if (isPlain(file)) return text;
  const encoding = encodingOf(file);
  const before = new TextDecoder(encoding, { ignoreBOM: true }).decode(file);
  const end = /^[^\n]*\r\n/.test(before) ? "\r\n" : "\n";
  const write = writerFor(file, encoding);
  const mark = before.startsWith(MARK) ? write(MARK) : Buffer.of();
  const withoutMark = (all: string) => (mark.length > 0 ? all.replace(MARK, "") : all);
  const lines = linesIn(withoutMark(text.toString()));
  const bytes = linesOf(file.subarray(mark.length), encoding);
  const kept = keptBytes(bytes, linesIn(withoutMark(before)), lines);
  const hasGaps = !isUtf8(file);
  const parts = lines.map((line, at) => {
    const stood = kept[at];
    if (stood) return stood;
    if (hasGaps && line.includes(GAP)) {
      throw new Error(`Leave line ${at + 1} as it was: what is no text in it would be lost`);
    }
    return write(line.replace("\n", end));
  });
  return Buffer.concat([mark, ...parts]);
}
