import type { ZodMiniType } from "zod/mini";
import { recordOrNull, recordsOf, trimmedText } from "@/renderer/client/serviceRecords";
import { cursorCloudResult, cursorCloudStatus, cursorCloudStep } from "./cardPayloads";
import type { AgentMessageSegment, CardSegment } from "./cardTypes";
import type { StructuredCardPart } from "./structuredCards";

export const CURSOR_AGENTS_URL = "https://cursor.com/agents";

/** The card type of one step of a Cursor agent's work. */
export const CURSOR_STEP = "zavik-cursor-cloud-timeline";

/** The page of an agent in the Cursor cloud, where its work can be taken on. */
export function buildCursorCloudAgentUrl(agentId: string, branch?: string) {
  const id = agentId.trim();
  if (!id) return null;
  const query = branch?.trim() ? `?branch=${encodeURIComponent(branch.trim())}` : "";
  return `${CURSOR_AGENTS_URL}/${id}${query}`;
}

/** What the sound cards of one type hold. */
function payloadsOf<Payload>(
  parts: StructuredCardPart[],
  cardType: string,
  payload: ZodMiniType<Payload>,
) {
  return parts
    .filter(({ data }) => data.cardType === cardType)
    .flatMap(({ data }) => payload.safeParse(data.payload).data ?? []);
}

/** The steps that a Cursor agent has reported one by one, as one card. */
export function cursorTimeline(parts: StructuredCardPart[]) {
  const steps = payloadsOf(parts, CURSOR_STEP, cursorCloudStep)
    .sort((one, other) => one.seq - other.seq)
    .filter(({ label }, index, all) => label !== all[index - 1]?.label);
  if (steps.length === 0) return undefined;
  return {
    kind: "cursor-cloud-timeline",
    payload: { steps },
    uniqueKey: CURSOR_STEP,
  } satisfies CardSegment;
}

/**
 * Whether an answer says less than the result of the Cursor agent: nothing, or a short word such
 * as "Done", which the agent sends while its report comes with the result alone.
 */
function shouldPreferCursorCloudResultText(streamed: string, result: string) {
  if (!result || result.length <= streamed.length) return false;
  if (!streamed) return true;
  if (streamed.length >= 32) return false;
  const longer = result.length - streamed.length;
  return longer >= (streamed.length <= 8 ? 12 : 40) || result.startsWith(streamed);
}

type CursorResult = Extract<CardSegment, { kind: "cursor-cloud-result" }>;

/** The branches that a Cursor agent has written to. */
export const branchesOf = ({ git }: CursorResult["payload"]) =>
  recordsOf(recordOrNull(git)?.branches).map((branch) => ({
    name: trimmedText(branch.branch),
    prUrl: trimmedText(branch.prUrl),
    repoUrl: trimmedText(branch.repoUrl),
  }));

/** The Cursor agent with whom the work of a message can be taken on, and where. */
export function extractCursorCloudHandoff(parts: StructuredCardPart[]) {
  const result = payloadsOf(parts, "zavik-cursor-cloud-result", cursorCloudResult).at(-1);
  const branch = result && branchesOf(result).find(({ name }) => name)?.name;
  const agentId = [...payloadsOf(parts, "zavik-cursor-cloud-status", cursorCloudStatus), result]
    .map((card) => trimmedText(card?.agentId))
    .findLast(Boolean);
  const url = agentId && buildCursorCloudAgentUrl(agentId, branch);
  return url ? { url, agentId, branch } : undefined;
}

/** Once a Cursor agent has a result, that takes the place of what was said on the way to it. */
export function finalizeCursorCloudSegments(segments: AgentMessageSegment[]) {
  const result = segments.find((segment) => segment.kind === "cursor-cloud-result");
  if (!result) return segments;

  const streamed = segments
    .map((segment) => (segment.kind === "markdown" ? segment.content : ""))
    .join("")
    .trim();
  const report = trimmedText(result.payload.text);
  const isReportLonger = shouldPreferCursorCloudResultText(streamed, report);
  const hasPullRequest = branchesOf(result.payload).some(({ prUrl }) => prUrl);
  const isEmpty = !trimmedText(result.payload.agentId) && !hasPullRequest;

  return segments.flatMap((segment): AgentMessageSegment[] => {
    if (segment.kind === "cursor-cloud-status") return [];
    if (segment.kind === "markdown" && isReportLonger) return [];
    if (segment !== result) return [segment];
    const card = isEmpty ? [] : [result];
    return isReportLonger ? [{ kind: "markdown", content: report }, ...card] : card;
  });
}
