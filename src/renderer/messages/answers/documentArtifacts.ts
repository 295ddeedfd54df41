import { ifText, parseRecord, recordOrNull, trimmedText } from "@/renderer/client/serviceRecords";
import { isToolPart, toolNameOf, type UiMessagePart } from "@/renderer/messages/chatMessage";
import { formatMcpToolDisplayName } from "@/renderer/messages/tools/toolNames";

/** A document that an agent has created or changed. */
export interface DocumentArtifact {
  id: string;
  slug: string;
  title: string;
}

const WRITING_TOOLS = ["documents_create", "documents_update"];

/** The first text with this name in JSON that may break off. */
function extractJsonStringField(json: string, name: string) {
  const written = new RegExp(`"${name}"\\s*:\\s*("(?:[^"\\\\]|\\\\.)*")`).exec(json)?.[1];
  try {
    return written && trimmedText(JSON.parse(written));
  } catch {
    return undefined;
  }
}

/** The service cuts long results short, so the record may have lost its end. */
function parseDocumentArtifact(output: unknown) {
  const whole = parseRecord(output);
  const json = ifText(output) ?? "";
  const mode = whole ? whole.mode : extractJsonStringField(json, "mode");
  // A proposal changes nothing until the user agrees to it.
  if (mode === "revision_proposed") return undefined;
  const document = recordOrNull(whole?.document);
  const rest = json.slice(Math.max(json.indexOf('"document"'), 0));
  const [id, slug, title] = ["id", "slug", "title"].map((name) =>
    whole ? trimmedText(document?.[name]) : extractJsonStringField(rest, name),
  );
  return id && slug && title ? { id, slug, title } : undefined;
}

/** The documents of an answer, each once and as it was left last. */
export function extractDocumentArtifacts(parts: UiMessagePart[]): DocumentArtifact[] {
  const documents = new Map<string, DocumentArtifact>();
  for (const part of parts) {
    if (!isToolPart(part) || part.state !== "output-available") continue;
    if (!WRITING_TOOLS.includes(formatMcpToolDisplayName(toolNameOf(part)))) continue;
    const document = parseDocumentArtifact(part.output);
    if (document) documents.set(document.id, document);
  }
  return [...documents.values()];
}
