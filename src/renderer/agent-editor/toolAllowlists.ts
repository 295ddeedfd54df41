import { recordOrNull, stringArray } from "@/renderer/client/serviceRecords";

/**
 * The tools that an agent may use, by connection. A chosen connection that is missing here is open:
 * the agent may use all its tools, also those to come.
 */
export type McpToolAllowlists = Record<string, string[]>;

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

export function isNewAllowlistTool(
  allowlists: McpToolAllowlists | null,
  connectionId: string,
  tool: string,
) {
  return allowlists?.[connectionId]?.includes(tool) === false;
}

/** Sets which tools of a connection may be used; these, and no others from then on. */
export const setAllowlist = (
  allowlists: McpToolAllowlists | null,
  connectionId: string,
  tools: string[],
): McpToolAllowlists => ({ ...allowlists, [connectionId]: tools });

/** An open connection counts as one whose `probed` tools are all ticked. */
export function toggleAllowlistTool(
  allowlists: McpToolAllowlists | null,
  connectionId: string,
  tool: string,
  ticked: boolean,
  probed: string[],
) {
  const others = (allowlists?.[connectionId] ?? probed).filter((name) => name !== tool);
  return setAllowlist(allowlists, connectionId, ticked ? [...others, tool] : others);
}

/** Closes a connection that is open yet: the agent may use the tools of today. */
export function lockAllowlistIfMissing(
  allowlists: McpToolAllowlists | null,
  connectionId: string,
  tools: string[],
) {
  return allowlists?.[connectionId] ? allowlists : setAllowlist(allowlists, connectionId, tools);
}

/** Closes each chosen connection whose tools somebody has seen here. */
export function lockProbedAllowlistsForSubmit(
  allowlists: McpToolAllowlists | null,
  connectionIds: string[],
  probed: Record<string, string[]>,
) {
  const locked = connectionIds.reduce(
    (lists, id) => (probed[id] ? lockAllowlistIfMissing(lists, id, probed[id]) : lists),
    allowlists,
  );
  return pruneMcpToolAllowlists(locked, connectionIds);
}

export function filterToolsByNameSearch<Tool extends { name: string }>(
  tools: Tool[],
  query: string,
) {
  const searched = query.trim().toLowerCase();
  return tools.filter(({ name }) => name.toLowerCase().includes(searched));
}
