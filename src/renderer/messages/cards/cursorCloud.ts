import { trimmedText } from "@/renderer/client/serviceRecords";
import { cursorCloudStep } from "./cardPayloads";
import type { CardSegment } from "./cardTypes";
import type { AgentMessageSegment } from "./segments";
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

/** The steps that a Cursor agent has reported one by one, as one card. */
export function cursorTimeline(parts: StructuredCardPart[]) {
  const steps = parts
    .filter(({ data }) => data.cardType === CURSOR_STEP)
    .map(({ data }) => cursorCloudStep.safeParse(data.payload))
    .flatMap(({ data: step }) => step ?? [])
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

function hasPullRequest({ git }: CursorResult["payload"]) {
  const branches = (git as { branches?: unknown } | null | undefined)?.branches;
  return Array.isArray(branches) && branches.some((branch) => trimmedText(branch?.prUrl));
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
  const isEmpty = !trimmedText(result.payload.agentId) && !hasPullRequest(result.payload);

  return segments.flatMap((segment): AgentMessageSegment[] => {
    if (segment.kind === "cursor-cloud-status") return [];
    if (segment.kind === "markdown" && isReportLonger) return [];
    if (segment !== result) return [segment];
    const card = isEmpty ? [] : [result];
    return isReportLonger ? [{ kind: "markdown", content: report }, ...card] : card;
  });
}
