import { refusal } from "../call";
import type { TimelineEvent } from "../store/events";
import { writePdf } from "./pdf";

export function exportEvent(event: TimelineEvent, format = "pdf"): Response {
  const { title, summary, body } = event;
  const markdown = [`# ${title}`, summary, body].filter(Boolean).join("\n\n");
  const files: Record<string, [type: string, content: () => string]> = {
    pdf: ["application/pdf", () => writePdf(markdown.split("\n"))],
    md: ["text/markdown; charset=utf-8", () => markdown],
    json: ["application/json", () => JSON.stringify({ title, summary, body }, null, 2)],
    csv: ["text/csv; charset=utf-8", () => `title,summary\n${quote(title)},${quote(summary)}\n`],
  };
  const file = files[format];
  if (!file) throw refusal(400, "不支持这种格式");
  const [type, content] = file;
  return new Response(content(), {
    headers: {
      "Content-Type": type,
      "Content-Disposition": `attachment; filename*=UTF-8''${encodeURIComponent(title)}.${format}`,
    },
  });
}

function quote(text: string | null): string {
  return `"${(text ?? "").replaceAll('"', '""')}"`;
}
