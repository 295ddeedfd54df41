export function AgentMarkdown({
  content,
}: {
  content: string;
  isStreaming?: boolean;
  className?: string;
}) {
  return <div className="whitespace-pre-wrap text-sm/[1.7]">{content}</div>;
}
