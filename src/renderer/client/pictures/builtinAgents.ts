/** Paths of the web application; `resolveDesktopAssetUrl` makes addresses of them. */
export const BUILTIN_AGENT_ICONS_DIR = "/builtin-agent-icons";

/** Well-known agents by their names in lower case. The first that fits counts. */
const BUILTIN_AGENT_REGISTRY = [
  { icon: "cursor.png", aliases: ["cursor", "cursor agent"] },
  { icon: "claude-code.png", aliases: ["claude code", "claude", "claude-code"] },
  { icon: "codex.svg", aliases: ["codex", "openai codex"] },
  { icon: "k8s.svg", aliases: ["k8s", "kubernetes"] },
  { icon: "manus.png", aliases: ["manus"] },
  { icon: "super-dobrel.webp", aliases: ["super dobrel", "超级dobrel", "dobrel"] },
  { icon: "trae.svg", aliases: ["trae"] },
  { icon: "codebuddy.svg", aliases: ["codebuddy", "code buddy"] },
  { icon: "zavik-feed.png", aliases: ["zavik feed", "zavik-feed", "zavik platform"] },
];

function normalizeActorLabel(label: string) {
  return label.trim().toLowerCase().replace(/\s+/g, " ");
}

function findIcon(name: string) {
  const isNamed = (alias: string) => name === alias || name.startsWith(`${alias} `);
  return BUILTIN_AGENT_REGISTRY.find(({ aliases }) => aliases.some(isNamed))?.icon;
}

/** The icon of an agent that is known only by its label, such as "Claude Code · 2.1". */
export function resolveBuiltinAgentIconPath(label: string) {
  const [primary = ""] = label.split(" · ", 1);
  const icon = findIcon(normalizeActorLabel(primary)) ?? findIcon(normalizeActorLabel(label));
  return `${BUILTIN_AGENT_ICONS_DIR}/${icon ?? "generic.svg"}`;
}
