/**
 * Characters that are not seen but change how a text looks: they can turn the direction of writing,
 * hide letters or steer a terminal. Lines and tabs are not meant.
 */
const UNSEEN =
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are looked for
  /[\0-\x08\v\f\x0e-\x1f\x7f-\x9f\xad\u061c\u180e\u200b\u200e\u200f\u2028-\u202e\u2060-\u206f\ufeff\ufff9-\ufffb\u{e0000}-\u{e007f}]|\r(?!\n)/gu;

/** Writes such characters out, so that a person reads what a program gets. */
export function showControlCharacters(text: string) {
  return text.replace(UNSEEN, (character) => {
    const code = character.codePointAt(0)?.toString(16).toUpperCase() ?? "";
    return `<U+${code.padStart(4, "0")}>`;
  });
}
