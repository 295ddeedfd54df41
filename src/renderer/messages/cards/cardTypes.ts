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

/** What the component of a card is given. */
export interface CardProps<Kind extends CardKind> {
  payload: CardPayloads[Kind];
  sessionId: string | null;
  /** Of a project request: the service really holds it. */
  isVerified: boolean;
}

type Fields = Record<string, unknown>;

interface CardType {
  kind: CardKind;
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

const cardTypes: Record<string, CardType> = {
  "zavik-event": {
    kind: "event-card",
    fence: anyPayload,
    part: anyPayload,
    fenceKey: ({ eventUrl, title }) =>
      `event:${trimmedText(eventUrl) || trimmedText(title) || "unknown"}`,
  },
  "zavik-timeline-event-proposal": { kind: "timeline-event-proposal", fence: timelineEvent },
  "zavik-timeline-event-recorded": { kind: "timeline-event-recorded", fence: timelineEvent },
  "zavik-project-approval": {
    kind: "project-approval",
    fence: projectApproval,
    part: anyPayload,
    fenceKey: ({ requestId }) => `project:${requestId}`,
  },
  "zavik-mcp-connection-draft": {
    kind: "mcp-connection-draft",
    fence: mcpConnectionDraft,
    part: mcpConnectionDraft,
    fenceKey: ({ batchId }) => `mcp-draft:${batchId}`,
  },
  "zavik-resource-list": {
    kind: "resource-list",
    fence: resourceList,
    part: anyPayload,
    fenceKey: resourceListKey,
  },
  "zavik-communication-preview": { kind: "communication-preview", part: anyPayload },
  "zavik-document-revision": { kind: "document-revision", part: documentRevision },
  "zavik-cursor-cloud-status": { kind: "cursor-cloud-status", part: cursorCloudStatus },
  "zavik-cursor-cloud-result": { kind: "cursor-cloud-result", part: cursorCloudResult },
};

/** The names with which a fence can open, as alternatives of a regular expression. */
export const fenceNames = Object.keys(cardTypes)
  .filter((name) => cardTypes[name]?.fence)
  .join("|");

/** The card of a fence; undefined when the text in it is not the card's. */
export function cardOfFence(name: string, body: string) {
  const type = cardTypes[name.toLowerCase()];
  if (!type?.fence) return undefined;
  try {
    const payload = type.fence.parse(JSON.parse(body));
    return { kind: type.kind, payload, uniqueKey: type.fenceKey?.(payload) } as CardSegment;
  } catch {
    return undefined;
  }
}

/** The card that the service has sent; undefined for one that the interface cannot draw. */
export function structuredPayloadToSegment({ cardType, payload, uniqueKey }: StructuredCard) {
  const type = cardTypes[cardType];
  const checked = type?.part?.safeParse(payload).data;
  return type && checked && ({ kind: type.kind, payload: checked, uniqueKey } as CardSegment);
}
