const LABELS: [start: string, label: string][] = [
  ["sequencediagram", "时序图"],
  ["statediagram", "状态图"],
  ["gantt", "甘特图"],
  ["pie", "饼图"],
  ["flowchart", "流程图"],
  ["graph", "流程图"],
];

/** What kind of diagram a text holds. */
export function diagramLabel(text: string) {
  const [line = ""] = text.trimStart().split("\n", 1);
  const start = line.trim().toLowerCase();
  return LABELS.find(([word]) => start.startsWith(word))?.[1] ?? "Mermaid";
}

export function diagramTitle(text: string) {
  return (
    /^[ \t]*accTitle[ \t]*:(.*)$/im.exec(text)?.[1]?.trim() ||
    /^[ \t]*(?:pie[ \t]+)?title[ \t]+(.*)$/im.exec(text)?.[1]?.trim() ||
    diagramLabel(text)
  );
}

const LONGEST_NAME = 80;

export function diagramFileBaseName(text: string) {
  const name = diagramTitle(text)
    .replace(/[<>:/\\|?*"\p{Cc}]/gu, " ")
    .replace(/\s+/g, " ")
    .trim()
    .slice(0, LONGEST_NAME);
  return name || "zavik-feed-mermaid";
}
