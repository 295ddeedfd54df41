export function MarkdownMermaidChart({ code }: { code: string }) {
  return <pre>{code}</pre>;
}
