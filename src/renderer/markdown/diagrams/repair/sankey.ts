const DECLARATION = /^\s*sankey-beta\b/i;
const FIELD = "[^,\\r\\n]+";
const VALUE = "-?\\d+(?:\\.\\d+)?";
const RECORD = new RegExp(
  `(${FIELD}),(${FIELD}),\\s*(${VALUE})(?=\\s+${FIELD},${FIELD},-?\\d|\\s*$)`,
  "g",
);

export function sankeyRecords(text: string) {
  const [declaration] = DECLARATION.exec(text) ?? [];
  if (!declaration) return [];
  const payload = text.slice(declaration.length).trim();
  return [...payload.matchAll(RECORD)].map(([, source = "", target = "", value = ""]) => ({
    source: source.trim(),
    target: target.trim(),
    value,
  }));
}

/** The renderer reads names in ASCII alone; the others go by these. */
export function sankeyNodeAliases(text: string) {
  const aliases = new Map<string, string>();
  for (const name of sankeyRecords(text).flatMap(({ source, target }) => [source, target])) {
    if (/[^ -~]/.test(name) && !aliases.has(name)) aliases.set(name, `node_${aliases.size + 1}`);
  }
  return aliases;
}

/** One record a line, with names that the renderer can read. */
export function repairInlineSankey(text: string) {
  const records = sankeyRecords(text);
  if (!records.length) return text;
  const aliases = sankeyNodeAliases(text);
  const named = (name: string) => aliases.get(name) ?? name;
  const lines = records.map(({ source, target, value }) =>
    [named(source), named(target), value].join(","),
  );
  return ["sankey-beta", ...lines].join("\n");
}

const references: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;" };

/** Puts the names back into the drawing of a text. */
export function restoreSankeyLabels(svg: string, text: string) {
  let restored = svg;
  for (const [name, alias] of sankeyNodeAliases(text)) {
    const written = name.replace(/[&<>]/g, (sign) => references[sign] ?? sign);
    // The value of the node may follow its name.
    restored = restored.replace(new RegExp(`>${alias}(?=[<\\s])`, "g"), () => `>${written}`);
  }
  return restored;
}
