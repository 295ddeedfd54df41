const KINDS =
  "functionalRequirement|interfaceRequirement|performanceRequirement|physicalRequirement|requirement|designConstraint|element";
const DECLARED = new RegExp(`^([ \\t]*)(${KINDS})\\s+([^\\s{]+)(\\s*\\{)`, "gim");
const RELATIONS = "contains|copies|derives|satisfies|verifies|refines|traces";
const RELATED = new RegExp(
  `^([ \\t]*)(\\S+?)(\\s*-\\s*(?:${RELATIONS})\\s*)(?:->\\s*)?(\\S+)([ \\t]*)$`,
  "gim",
);
const PROPERTY = /^([ \t]*)(text|type|docref):\s*(.*)$/gim;

function breakLines(text: string) {
  const [declaration] = /^requirementDiagram[ \t]+/i.exec(text) ?? [];
  if (!declaration) return text;
  const rest = text
    .slice(declaration.length)
    .replace(/\s+(requirement|element|relationship)\s+/gi, "\n$1 ")
    .replace(/\s*\{\s*/g, " {\n")
    .replace(/\s+(id|text|risk|verifymethod):\s*/gi, "\n$1: ")
    .replace(/\s*\}\s*/g, "\n}\n");
  return `requirementDiagram\n${rest.trim()}`;
}

function quoted(value: string) {
  return /^(["']).*\1$/.test(value) || /^[ -~]*$/.test(value)
    ? value
    : `"${value.replaceAll('"', '\\"')}"`;
}

/** Breaks the diagram into lines and gives it names, arrows and quotes that the renderer reads. */
export function repairInlineRequirementDiagram(text: string) {
  const lines = breakLines(text);
  if (!/^\s*requirementDiagram\b/i.test(lines)) return text;
  const counts = new Map<string, number>();
  const safeNames = new Map<string, string>();
  const named = (name: string) => safeNames.get(name) ?? name;

  function declare(_: string, indent: string, kind: string, name: string, brace: string) {
    if (/^\w+$/.test(name)) return `${indent}${kind} ${name}${brace}`;
    const prefix = kind.toLowerCase().replace(/requirement$/, "req");
    const count = (counts.get(prefix) ?? 0) + 1;
    counts.set(prefix, count);
    safeNames.set(name, `${prefix}_${count}`);
    return `${indent}${kind} ${prefix}_${count}${brace}`;
  }

  return lines
    .replace(DECLARED, declare)
    .replace(
      RELATED,
      (_, indent, source, relation, target, end) =>
        `${indent}${named(source)}${relation}-> ${named(target)}${end}`,
    )
    .replace(PROPERTY, (_, indent, property, value) => {
      return `${indent}${property}: ${quoted(value.trim())}`;
    });
}
