const NO_ROW = /^\s*(?:block|block-beta|columns|class|classDef|style|end)\b/i;
const LINK = /(\s*[xo<]?(?:-{2,}|={2,}|-?\.+-)[-xo>]?\s*)/;
const SPACE = /^space(?::\d+)?$/;

/** Block diagrams take no names but ASCII ones; with others they become a flowchart. */
export function repairBlockDiagram(text: string) {
  if (!/^\s*block(?:-beta)?\b/i.test(text)) return text;
  const aliases = new Map<string, string>();

  function labelled(token: string) {
    const alias = aliases.get(token) ?? `block_${aliases.size + 1}`;
    aliases.set(token, alias);
    return `${alias}["${token.replaceAll('"', '\\"')}"]`;
  }

  function rewriteRow(row: string) {
    const indent = /^\s*/.exec(row)?.[0] ?? "";
    const [first = "", ...rest] = row.trim().split(/\s+/);
    const rewritten = (tokens: string[]) =>
      tokens.map((token) => (/^\w+$/.test(token) ? token : labelled(token))).join(" ");
    if (!SPACE.test(first)) return indent + rewritten([first, ...rest]);
    return indent + first + (rest.length ? `\n${indent}${rewritten(rest)}` : "");
  }

  const lines = text.split("\n");
  const isLink = (line: string) => /[-=]/.test(line);
  const rows = lines.map((line) =>
    line.trim() && !isLink(line) && !NO_ROW.test(line) ? rewriteRow(line) : line,
  );
  const linked = rows.map((line, index) =>
    index > 0 && isLink(lines[index] ?? "")
      ? line
          .split(LINK)
          .map((piece) => {
            const alias = aliases.get(piece.trim());
            return alias ? piece.replace(piece.trim(), () => alias) : piece;
          })
          .join("")
      : line,
  );
  if (!aliases.size) return linked.join("\n");
  return [
    "flowchart LR",
    ...[...aliases.keys()].map(labelled),
    ...linked.filter((_, index) => index > 0 && isLink(lines[index] ?? "")),
  ].join("\n");
}
