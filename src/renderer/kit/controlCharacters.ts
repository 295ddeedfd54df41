/**
 * Characters that are not seen but change how a text looks: they can turn the direction of writing,
 * hide letters, look like blanks or steer a terminal. Lines and tabs are not meant, nor what joins
 * signs of other scripts. The same one over and over counts as one.
 */
const UNSEEN =
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are looked for
  /([\0-\x08\v\f\x0e-\x1f\x7f-\x9f\xad\u061c\u115f\u1160\u180e\u200b\u200e\u200f\u2028-\u202e\u2060-\u206f\u2800\u3164\ufeff\uffa0\ufff9-\ufffb\u{e0000}-\u{e007f}]|\r(?!\n)|\u034f|(?<=[!-~])(?:\u200c|\u200d|[\ufe00-\ufe0f])(?!\u20e3))\1*/gu;

/** Writes such characters out, so that a person reads what a program gets. */
export function showControlCharacters(text: string) {
  return text.replace(UNSEEN, (run, character: string) => {
    const code = character.codePointAt(0)?.toString(16).toUpperCase() ?? "";
    const count = run.length / character.length;
    return `<U+${code.padStart(4, "0")}${count > 1 ? ` × ${count}` : ""}>`;
  });
}
