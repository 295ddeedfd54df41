const DECLARATION = /^\s*sankey(?:-beta)?\b/i;
const FIELD = '(?:"(?:[^"]|"")*"|[^",\\r\\n][^,\\r\\n]*)';
const VALUE = "-?\\d+(?:\\.\\d+)?";
const RECORD = new RegExp(
  `(${FIELD}),(${FIELD}),\\s*(${VALUE})(?=\\s+${FIELD},${FIELD},\\s*-?\\d|\\s*$)`,
  "g",
);

/** A name as it is meant: quotes around it only let it hold commas. */
function nameOf(field: string) {
  const [, quoted] = /^"(.*)"$/s.exec(field.trim()) ?? [];
  return quoted?.replaceAll('""', '"') ?? field.trim();
}

function sankeyRecords(text: string) {
  const [declaration] = DECLARATION.exec(text) ?? [];
  if (!declaration) return [];
  const payload = text.slice(declaration.length).trim();
  return [...payload.matchAll(RECORD)].map(([, source = "", target = "", value = ""]) => ({
    source: nameOf(source),
    target: nameOf(target),
    value,
  }));
}

/** The renderer reads names in ASCII alone; all go by these. */
function sankeyNodeAliases(text: string) {
  const names = sankeyRecords(text).flatMap(({ source, target }) => [source, target]);
  return new Map([...new Set(names)].map((name, index) => [name, `node_${index + 1}`]));
}

/** One record a line, with names that the renderer can read. */
export function repairInlineSankey(text: string) {
  const aliases = sankeyNodeAliases(text);
  if (!aliases.size) return text;
  const lines = sankeyRecords(text).map(({ source, target, value }) =>
    [aliases.get(source), aliases.get(target), value].join(","),
  );
  return ["sankey-beta", ...lines].join("\n");
}

const references: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;" };

/** Puts the names back into the drawing of a repaired text. */
export function restoreSankeyLabels(svg: string, text: string) {
  const names = new Map([...sankeyNodeAliases(text)].map(([name, alias]) => [alias, name]));
  // The value of the node may follow its name.
  return svg.replace(/(?<=>)node_\d+(?=[<\s])/g, (alias) =>
    (names.get(alias) ?? alias).replace(/[&<>]/g, (sign) => references[sign] ?? sign),
  );
}
