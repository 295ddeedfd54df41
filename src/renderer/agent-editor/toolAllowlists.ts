import { recordOrNull, stringArray } from "@/renderer/client/serviceRecords";

/**
 * The tools that an agent may use, by connection. A chosen connection that is missing here is open:
 * the agent may use all its tools, also those to come.
 */
export type McpToolAllowlists = Record<string, string[]>;

/** A tool as its connection names it. */
export interface McpTool {
  name: string;
  description?: string;
}

export function parseMcpToolAllowlists(value: unknown): McpToolAllowlists | null {
  const record = recordOrNull(value);
  if (!record) return null;
  const lists = Object.entries(record).filter(([, tools]) => Array.isArray(tools));
  return Object.fromEntries(lists.map(([id, tools]) => [id, stringArray(tools)]));
}

/** Drops what is said of connections that are not chosen; null when nothing is left. */
export function pruneMcpToolAllowlists(
  allowlists: McpToolAllowlists | null,
  connectionIds: string[],
) {
  const kept = Object.entries(allowlists ?? {}).filter(([id]) => connectionIds.includes(id));
  return kept.length > 0 ? Object.fromEntries(kept) : null;
}
