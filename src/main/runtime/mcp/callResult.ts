import type { Result } from "@modelcontextprotocol/sdk/types.js";
import { objectOf } from "../json";

/** As much as is read of a file. Each later question in the chat takes it along. */
const MAX_LENGTH = 524_288;

function formatBlock(block: unknown): string {
  const { type, text } = objectOf(block);
  return type === "text" && typeof text === "string" ? text : JSON.stringify(block);
}

/** What an agent reads of a tool's result. A tool that reports an error has answered all the same. */
export function formatCallToolResult(result: Result): string {
  const blocks = Array.isArray(result.content) ? result.content : [];
  const text = blocks.map(formatBlock).join("\n").trim();
  if (result.isError === true) return `Error: ${text || "MCP tool call failed"}`;
  const answer = text || JSON.stringify(result, null, 2);
  return answer.length > MAX_LENGTH ? `(truncated)\n${answer.slice(0, MAX_LENGTH)}` : answer;
}
