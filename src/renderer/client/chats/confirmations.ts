import { api } from "../requests";
import { servicePath } from "../servicePaths";

// What an agent proposes in a chat and the user confirms or takes back.

export interface TimelineEventProposal {
  title: string;
  summary?: string;
  body?: string;
  projectSlug?: string;
  sourceAttachmentIds?: string[];
}

/** An outbound message, which goes out with the edited text, or the answer that it must not. */
export interface OutboundDecision {
  action: "approve" | "reject";
  editedText?: string;
  /** Stays the same for all tries of one decision. */
  idempotencyKey: string;
}

/** Who may use an MCP connection, and with whose credential. */
export interface McpAccess {
  visibilityScope: "SELF" | "SUBJECTS" | "ORG";
  discoverability: "PRIVATE" | "ORG_CATALOG";
  credentialMode: "SHARED" | "PER_SUBJECT";
  /** Also for agents that work while nobody is in the conversation. */
  allowUnattended: boolean;
  subjectUserIds: string[];
  subjectAgentIds: string[];
}

export interface McpConnectionCommit {
  selectedItemIds: string[];
  placement: "SESSION_ONLY" | "BIND_AGENT" | "LIBRARY_ONLY";
  accessSettings: McpAccess;
  /** Stays the same for all tries. */
  idempotencyKey: string;
}

export interface ProjectDecision {
  requestId: string;
  action: "approve" | "reject";
  note?: string;
  /** Stays the same for all tries of one decision. */
  idempotencyKey: string;
}

interface ProjectReply {
  project?: { url?: string; slug?: string };
}

/** Creates the event that an agent has proposed. A repeated call with one key creates it once. */
export function confirmTimelineEvent(
  sessionId: string,
  proposal: TimelineEventProposal,
  idempotencyKey: string,
) {
  const path = servicePath`/v1/chat/sessions/${sessionId}/timeline-events/confirm`;
  const headers = { "X-Idempotency-Key": idempotencyKey };
  return api.post<{ event: { id: string; path: string } }>(path, proposal, headers);
}

/** Has an agent remember what it has proposed to. A repeated call with one key does it once. */
export function confirmMemoryRecord(sessionId: string, record: object, idempotencyKey?: string) {
  const path = servicePath`/v1/chat/sessions/${sessionId}/memory-records/confirm`;
  const headers = idempotencyKey ? { "X-Idempotency-Key": idempotencyKey } : undefined;
  return api.post(path, record, headers);
}

/** Lets an agent change what it remembers, as it has proposed. */
export const confirmMemoryUpdate = (update: object) =>
  api.post("/v1/agent-memory/update-confirm", update);

/** Takes back an event that an agent has recorded. */
export function retractAgentMemory(memory: { eventId: string; sessionId?: string }) {
  return api.post("/v1/agent-memory/retract", memory);
}

export function submitProjectApproval(decision: ProjectDecision) {
  const path = "/v1/chat/project-approval";
  return api.post<(ProjectReply & { action: string }) | undefined>(path, decision);
}

export function fetchProjectApprovalStatus(requestId: string) {
  const path = servicePath`/v1/chat/project-creation-requests/${requestId}/status`;
  return api.get<ProjectReply & { status: string }>(path);
}

export function fetchOutboundApprovalStatus(eventId: string) {
  const path = servicePath`/v1/chat/outbound-approvals/${eventId}/status`;
  return api.get<{ status: string }>(path);
}

export function decideOutboundApproval(eventId: string, decision: OutboundDecision) {
  const path = servicePath`/v1/chat/outbound-approvals/${eventId}/decide`;
  return api.post(path, decision);
}

const draftPath = (sessionId: string, batchId: string) =>
  servicePath`/v1/chat/sessions/${sessionId}/mcp-connection-drafts/${batchId}`;

/** Fails for a draft that is no longer open. */
export function fetchMcpConnectionDraftStatus(sessionId: string, batchId: string) {
  return api.get(draftPath(sessionId, batchId));
}

/** Makes connections of the chosen items of a draft. */
export function commitMcpConnectionDraft(
  sessionId: string,
  batchId: string,
  commit: McpConnectionCommit,
) {
  const path = `${draftPath(sessionId, batchId)}/commit`;
  return api.post(path, commit);
}
