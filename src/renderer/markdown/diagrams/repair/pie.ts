const DECLARATION = /^pie\s+showData\s+/i;
const ITEM = /["“]([^"“”]*)["”]\s*:\s*(-?\d+(?:\.\d+)?)/g;

/** Lays a pie that was written in one line out in the lines that it needs. */
export function repairInlinePie(text: string) {
  const [declaration] = DECLARATION.exec(text) ?? [];
  if (!declaration || text.includes("\n")) return text;
  const items = [...text.matchAll(ITEM)];
  if (!items.length) return text;
  const title = text.slice(declaration.length, items[0]?.index).trim();
  return [
    "pie showData",
    ...(title ? [`title ${title}`] : []),
    ...items.map(([, label, value]) => `"${label}" : ${value}`),
  ].join("\n");
}
