import { firstText, objectOf } from "../json";

/** What a tool has answered, as a reader sees it: its texts, without pictures. */
export function textsOf(content: unknown): string {
  if (typeof content === "string") return content;
  if (!Array.isArray(content)) return JSON.stringify(content);
  const texts = content.map(
    (block) => firstText(block, "text") || firstText(objectOf(block).resource, "text"),
  );
  return texts.filter(Boolean).join("\n");
}
