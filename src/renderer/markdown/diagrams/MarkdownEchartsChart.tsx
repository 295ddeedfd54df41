export function MarkdownEchartsChart({ optionJson }: { optionJson: string }) {
  return <pre>{optionJson}</pre>;
}
