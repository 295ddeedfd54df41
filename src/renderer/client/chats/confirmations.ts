import type { ServiceCredentials } from "../http";
import { fetchApiJson, sendJson } from "../requests";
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
  apiBaseUrl: string,
  sessionId: string,
  proposal: TimelineEventProposal,
  { idempotencyKey, ...credentials }: ServiceCredentials & { idempotencyKey?: string },
) {
  const path = servicePath`/v1/chat/sessions/${sessionId}/timeline-events/confirm`;
  const headers = idempotencyKey ? { "X-Idempotency-Key": idempotencyKey } : undefined;
  const init = { method: "POST", body: JSON.stringify(proposal), headers };
  return fetchApiJson<{ event: { id: string; path: string } }>(apiBaseUrl, path, {
    ...credentials,
    init,
  });
}

/** Takes back an event that an agent has recorded. */
export function retractAgentMemory(
  apiBaseUrl: string,
  memory: { eventId: string; sessionId?: string },
  credentials: ServiceCredentials,
) {
  return sendJson("POST", apiBaseUrl, "/v1/agent-memory/retract", credentials, memory);
}

export function submitProjectApproval(
  apiBaseUrl: string,
  decision: ProjectDecision,
  credentials: ServiceCredentials,
) {
  const path = "/v1/chat/project-approval";
  return sendJson<(ProjectReply & { action: string }) | undefined>(
    "POST",
    apiBaseUrl,
    path,
    credentials,
    decision,
  );
}

export function fetchProjectApprovalStatus(
  apiBaseUrl: string,
  requestId: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/chat/project-creation-requests/${requestId}/status`;
  return fetchApiJson<ProjectReply & { status: string }>(apiBaseUrl, path, credentials);
}

export function fetchOutboundApprovalStatus(
  apiBaseUrl: string,
  eventId: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/chat/outbound-approvals/${eventId}/status`;
  return fetchApiJson<{ status: string }>(apiBaseUrl, path, credentials);
}

export function decideOutboundApproval(
  apiBaseUrl: string,
  eventId: string,
  decision: OutboundDecision,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/chat/outbound-approvals/${eventId}/decide`;
  return sendJson("POST", apiBaseUrl, path, credentials, decision);
}

const draftPath = (sessionId: string, batchId: string) =>
  servicePath`/v1/chat/sessions/${sessionId}/mcp-connection-drafts/${batchId}`;

/** Fails for a draft that is no longer open. */
export function fetchMcpConnectionDraftStatus(
  apiBaseUrl: string,
  sessionId: string,
  batchId: string,
  credentials: ServiceCredentials,
) {
  return fetchApiJson(apiBaseUrl, draftPath(sessionId, batchId), credentials);
}

/** Makes connections of the chosen items of a draft. */
export function commitMcpConnectionDraft(
  apiBaseUrl: string,
  sessionId: string,
  batchId: string,
  commit: McpConnectionCommit,
  credentials: ServiceCredentials,
) {
  const path = `${draftPath(sessionId, batchId)}/commit`;
  return sendJson("POST", apiBaseUrl, path, credentials, commit);
}
