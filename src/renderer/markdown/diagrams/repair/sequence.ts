/** In these kinds of diagram the rest of a line is passed over from "#" on, as in "#12" and "C#". */
export const escapeNumberSigns = (text: string) =>
  /^(?:sequenceDiagram|journey)\b/.test(text)
    ? text.replace(/(?<!^[ \t]*)#(?!\w+;)/gm, "#35;")
    : text;

/** Keeps messages whole: a semicolon would end them, but for that of a sign such as "#35;". */
export const escapeSemicolons = (text: string) =>
  /^sequenceDiagram\b/.test(text) ? text.replace(/(?<!#\w+);/g, "#59;") : text;
