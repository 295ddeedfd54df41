/** Keeps messages whole: a semicolon would end them, but for that of a sign such as "#35;". */
export const escapeSemicolons = (text: string) =>
  /^sequenceDiagram\b/.test(text) ? text.replace(/(?<!#\w+);/g, "#59;") : text;
