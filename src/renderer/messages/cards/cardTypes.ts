import type { ZodMiniType } from "zod/mini";
import { trimmedText } from "@/renderer/client/serviceRecords";
import {
  anyPayload,
  type CardPayloads,
  cursorCloudResult,
  cursorCloudStatus,
  documentRevision,
  mcpConnectionDraft,
  projectApproval,
  resourceList,
  timelineEvent,
} from "./cardPayloads";
import type { StructuredCard } from "./structuredCards";

export type CardKind = keyof CardPayloads;

export type CardSegment = {
  [Kind in CardKind]: { kind: Kind; payload: CardPayloads[Kind]; uniqueKey?: string };
}[CardKind];

interface MarkdownSegment {
  kind: "markdown";
  content: string;
}

/** A stretch of an answer: text to read, or a card. */
export type AgentMessageSegment = MarkdownSegment | CardSegment;

/** What the component of a card is given. */
export interface CardProps<Kind extends CardKind> {
  payload: CardPayloads[Kind];
  sessionId: string | null;
  /** Of a project request: the service really holds it. */
  isVerified: boolean;
}

type Fields = Record<string, unknown>;

interface CardType {
  /** What the service and its agents call it. */
  name: string;
  /** What a fence in the text must hold; without it the card never comes as one. */
  fence?: ZodMiniType<Fields>;
  /** The same for a card that the service sends beside the text. */
  part?: ZodMiniType<Fields>;
  /** The key under which the service sends the card of a fence as well. */
  fenceKey?(payload: Fields): string;
}

/** A short mark of a text, made of its letters and digits; the service makes the same. */
function djb2Hash(text: string) {
  let hash = 5381;
  for (const character of text.replace(/[^a-z\d]/gi, "")) {
    hash = Math.imul(hash, 33) ^ character.charCodeAt(0);
  }
  return (hash >>> 0).toString(36);
}

function resourceListKey({ kind, items }: Fields) {
  const identities = (items as Fields[]).map(({ id, href }) => id ?? href);
  return `list:${kind}:${djb2Hash(identities.join("|"))}`;
}

/** All cards but the timeline of a Cursor agent, which is put together here from its steps. */
const cardTypes: Record<Exclude<CardKind, "cursor-cloud-timeline">, CardType> = {
  "event-card": {
    name: "zavik-event",
    fence: anyPayload,
    part: anyPayload,
    fenceKey: ({ eventUrl, title }) =>
      `event:${trimmedText(eventUrl) || trimmedText(title) || "unknown"}`,
  },
  "timeline-event-proposal": { name: "zavik-timeline-event-proposal", fence: timelineEvent },
  "timeline-event-recorded": { name: "zavik-timeline-event-recorded", fence: timelineEvent },
  "project-approval": {
    name: "zavik-project-approval",
    fence: projectApproval,
    part: anyPayload,
    fenceKey: ({ requestId }) => `project:${requestId}`,
  },
  "mcp-connection-draft": {
    name: "zavik-mcp-connection-draft",
    fence: mcpConnectionDraft,
    part: mcpConnectionDraft,
    fenceKey: ({ batchId }) => `mcp-draft:${batchId}`,
  },
  "resource-list": {
    name: "zavik-resource-list",
    fence: resourceList,
    part: anyPayload,
    fenceKey: resourceListKey,
  },
  "communication-preview": { name: "zavik-communication-preview", part: anyPayload },
  "document-revision": { name: "zavik-document-revision", part: documentRevision },
  "cursor-cloud-status": { name: "zavik-cursor-cloud-status", part: cursorCloudStatus },
  "cursor-cloud-result": { name: "zavik-cursor-cloud-result", part: cursorCloudResult },
};

/** The names with which a fence can open, as alternatives of a regular expression. */
export const fenceNames = Object.values(cardTypes)
  .flatMap(({ name, fence }) => (fence ? name : []))
  .join("|");

function typeCalled(name: string): Partial<CardType> & { kind?: string } {
  const [kind, type] = Object.entries(cardTypes).find(([, type]) => type.name === name) ?? [];
  return { kind, ...type };
}

/** The card of a fence; undefined when the text in it is not the card's. */
export function cardOfFence(name: string, body: string) {
  const { kind, fence, fenceKey } = typeCalled(name.toLowerCase());
  try {
    const payload = fence?.parse(JSON.parse(body));
    return payload && ({ kind, payload, uniqueKey: fenceKey?.(payload) } as CardSegment);
  } catch {
    return undefined;
  }
}

/** The card that the service has sent; undefined for one that the interface cannot draw. */
export function structuredPayloadToSegment({ cardType, payload, uniqueKey }: StructuredCard) {
  const { kind, part } = typeCalled(cardType);
  const checked = part?.safeParse(payload).data;
  return checked && ({ kind, payload: checked, uniqueKey } as CardSegment);
}
