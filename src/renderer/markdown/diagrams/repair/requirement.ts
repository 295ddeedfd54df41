const RELATION = /-\s*(?:contains|copies|derives|satisfies|verifies|refines|traces)\b(?!\s*->)/gi;

const PROPERTY = /^(text|type|docref): (?!")(.*[^\p{ASCII}].*)$/gimu;

/** Lays requirements that were written in one line out in lines, and gives relations their arrows. */
export function repairInlineRequirementDiagram(text: string) {
  const [declaration] = /^requirementDiagram\s+/i.exec(text) ?? [];
  if (!declaration) return text;
  const rest = text
    .slice(declaration.length)
    .replace(/\s+(requirement|element|relationship)\s+/gi, "\n$1 ")
    .replace(/\s*\{\s*/g, " {\n")
    .replace(/\s+(id|text|risk|verifymethod|type|docref):\s*/gi, "\n$1: ")
    .replace(/\s*\}\s*/g, "\n}\n")
    .replace(RELATION, "$& ->")
    .replace(PROPERTY, (_, name, value) => `${name}: "${value.trim().replaceAll('"', "'")}"`);
  return `requirementDiagram\n${rest.trim()}`;
}
