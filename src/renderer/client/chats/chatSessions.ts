import { api } from "../requests";
import { servicePath, withQuery } from "../servicePaths";
import {
  type FieldsOf,
  isTrue,
  numberOrNull,
  readFields,
  recordOrNull,
  recordReader,
  recordsOf,
  replyRecord,
  replyRecords,
  type ServiceRecord,
  strOrNull,
  textOf,
  trimmedText,
} from "../serviceRecords";

/** Remote control is on unless it has been switched off. */
export function sessionRemoteControlEnabled(
  session: { remoteControlEnabled?: unknown } | null | undefined,
) {
  return session?.remoteControlEnabled !== false;
}

const sessionFields = {
  id: textOf,
  createdAt: textOf,
  updatedAt: textOf,
  agentId: strOrNull,
  contextDocumentTitle: strOrNull,
  contextProjectId: strOrNull,
  contextFolderId: strOrNull,
  cursorLastRunStatus: strOrNull,
  activeSkill: (value: unknown) => value ?? null,
  /** The computer whose files and programs the session's agent may use. */
  boundHostId: strOrNull,
  boundHost: recordReader({ displayName: textOf, status: textOf }),
  originClientPlatform: strOrNull,
  activeRunId: strOrNull,
  /** The turns of a "local_cli" session are the work of a coding agent on a computer. */
  executionMode: (value: unknown) => textOf(value) || "zavik_agent",
  cliProvider: strOrNull,
  cliCwd: strOrNull,
};

/** A chat session as the screens know it. */
export interface ChatSessionSummary extends FieldsOf<typeof sessionFields> {
  /** Falls back to the agent's name, so it is never blank. */
  title: string;
  agentName: string | null;
  agentAvatarUrl: string | null;
  remoteControlEnabled: boolean;
  /** How many messages it has, in words; missing for an empty session. */
  preview?: string;
}

export interface ChatSessionPage {
  sessions: ChatSessionSummary[];
  nextCursor: string | null;
  hasMore: boolean;
}

/** A message in any of the forms in which the service has stored one over time. */
export interface StoredChatMessage {
  id: string;
  role: "user" | "assistant";
  createdAt: string;
  streamStatus?: "streaming" | "done" | "stopped" | "error";
  parts?: unknown[];
  content?: unknown;
  attachments?: { url: string; fileName: string; mimeType: string }[];
  metadata?: Record<string, unknown> | null;
}

export interface ChatSessionDetail {
  session: ChatSessionSummary;
  messages: StoredChatMessage[];
  /** The turn in progress. */
  activeRunId: string | null;
}

/** The run that writes an answer, or the answer itself where the service does not name its run. */
export function runIn({ messages, activeRunId }: ChatSessionDetail) {
  const last = messages.at(-1);
  return activeRunId ?? (last?.streamStatus === "streaming" ? last.id : null);
}

export function normalizeSessionFromRow(row: ServiceRecord): ChatSessionSummary {
  const agent = recordOrNull(row.agent);
  const agentName = trimmedText(agent?.name) || null;
  const messageCount = numberOrNull(recordOrNull(row._count)?.messages) ?? 0;
  return {
    ...readFields(row, sessionFields),
    title: trimmedText(row.title) || agentName || "新对话",
    agentName,
    agentAvatarUrl: strOrNull(agent?.avatarUrl),
    remoteControlEnabled: sessionRemoteControlEnabled(row),
    preview: messageCount > 0 ? `${messageCount} 条消息` : undefined,
  };
}

/** The session that a reply must hold under this name. */
export const sessionIn = (reply: unknown) =>
  normalizeSessionFromRow(replyRecord(replyRecord(reply).session));

export async function listChatSessions(
  page: { cursor?: string; limit?: number } = {},
): Promise<ChatSessionPage> {
  const reply = replyRecord(await api.get(withQuery("/v1/chat/sessions", page)));
  return {
    sessions: replyRecords(reply, "sessions").map(normalizeSessionFromRow),
    nextCursor: strOrNull(reply.nextCursor),
    hasMore: isTrue(reply.hasMore),
  };
}

const sessionPath = (id: string) => servicePath`/v1/chat/sessions/${id}`;

export async function getChatSession(id: string): Promise<ChatSessionDetail> {
  const reply = replyRecord(await api.get(sessionPath(id)));
  const session = sessionIn(reply);
  const messages = reply.messages ?? recordOrNull(reply.session)?.messages;
  return {
    session,
    // What has no id is known by its place, which stays the same.
    messages: recordsOf<StoredChatMessage>(messages).map((message, place) =>
      message.id ? message : { ...message, id: `message-${place}` },
    ),
    activeRunId: session.activeRunId,
  };
}

interface NewChatSession {
  title?: string;
  boundHostId?: string;
  originClientPlatform?: string;
  /** One that stands for a coding agent makes it a "local_cli" session. */
  agentId?: string;
}

export async function createChatSession(given: NewChatSession = {}) {
  const path = "/v1/chat/sessions";
  const body = Object.fromEntries(Object.entries(given).filter(([, value]) => value));
  return { session: sessionIn(await api.post(path, body)) };
}

/** Ends the session's running turn. */
export function stopChatSession(id: string) {
  return api.post(`${sessionPath(id)}/stop`);
}

export function renameChatSession(id: string, title: string) {
  return api.patch(sessionPath(id), { title });
}

/** Takes a session out of the list, or back into it. */
export function archiveChatSession(id: string, archived = true) {
  return api.patch(sessionPath(id), { archived });
}

/** A chat with an agent can only be archived. */
export const chatSessionAllowsHardDelete = ({ agentId }: Pick<ChatSessionSummary, "agentId">) =>
  !agentId;

export function deleteChatSession(id: string) {
  return api.delete(sessionPath(id));
}

export function patchChatSessionRemoteControl(id: string, remoteControlEnabled: boolean) {
  return api.patch(sessionPath(id), { remoteControlEnabled });
}
