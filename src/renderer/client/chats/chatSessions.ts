import { api } from "../requests";
import { servicePath, withQuery } from "../servicePaths";

/** A chat session as the screens know it. */
export interface ChatSessionSummary {
  id: string;
  /** Falls back to the agent's name, so it is never blank. */
  title: string;
  createdAt: string;
  updatedAt: string;
  agentId: string | null;
  agentName: string | null;
  agentAvatarUrl: string | null;
  contextDocumentTitle: string | null;
  contextProjectId: string | null;
  contextFolderId: string | null;
  cursorLastRunStatus: string | null;
  activeSkill: unknown;
  /** The computer whose files and programs the session's agent may use. */
  boundHostId: string | null;
  boundHost: { displayName: string; status: "online" | "offline" } | null;
  originClientPlatform: string | null;
  remoteControlEnabled: boolean;
  /** How many messages it has, in words; missing for an empty session. */
  preview?: string;
  activeRunId: string | null;
  /** The turns of a "local_cli" session are the work of a coding agent on a computer. */
  executionMode: "zavik_agent" | "local_cli";
  cliProvider: string | null;
  cliCwd: string | null;
}

/** A session as the service sends it. */
export interface ChatSessionRow
  extends Partial<
    Omit<ChatSessionSummary, "title" | "boundHost" | "remoteControlEnabled" | "preview">
  > {
  id: string;
  createdAt: string;
  updatedAt: string;
  title?: string | null;
  agent?: { name?: string | null; avatarUrl?: string | null } | null;
  boundHost?: { displayName?: string | null; status: "online" | "offline" } | null;
  remoteControlEnabled?: boolean | null;
  _count?: { messages?: number } | null;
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

/** Remote control is on unless it has been switched off. */
export function sessionRemoteControlEnabled(
  session: { remoteControlEnabled?: boolean | null } | null | undefined,
) {
  return session?.remoteControlEnabled !== false;
}

export function normalizeSessionFromRow(row: ChatSessionRow): ChatSessionSummary {
  const { boundHost } = row;
  const agentName = row.agent?.name?.trim() || null;
  const messageCount = row._count?.messages ?? 0;
  return {
    id: row.id,
    title: row.title?.trim() || agentName || "新对话",
    createdAt: row.createdAt,
    updatedAt: row.updatedAt,
    agentId: row.agentId ?? null,
    agentName,
    agentAvatarUrl: row.agent?.avatarUrl ?? null,
    contextDocumentTitle: row.contextDocumentTitle ?? null,
    contextProjectId: row.contextProjectId ?? null,
    contextFolderId: row.contextFolderId ?? null,
    cursorLastRunStatus: row.cursorLastRunStatus ?? null,
    activeSkill: row.activeSkill ?? null,
    boundHostId: row.boundHostId ?? null,
    boundHost: boundHost
      ? { displayName: boundHost.displayName ?? "", status: boundHost.status }
      : null,
    originClientPlatform: row.originClientPlatform ?? null,
    remoteControlEnabled: sessionRemoteControlEnabled(row),
    preview: messageCount > 0 ? `${messageCount} 条消息` : undefined,
    activeRunId: row.activeRunId ?? null,
    executionMode: row.executionMode ?? "zavik_agent",
    cliProvider: row.cliProvider ?? null,
    cliCwd: row.cliCwd ?? null,
  };
}

export async function listChatSessions(
  page: { cursor?: string; limit?: number } = {},
): Promise<ChatSessionPage> {
  const { sessions, nextCursor, hasMore } = await api.get<
    Omit<ChatSessionPage, "sessions"> & { sessions: ChatSessionRow[] }
  >(withQuery("/v1/chat/sessions", page));
  return { sessions: sessions.map(normalizeSessionFromRow), nextCursor, hasMore };
}

const sessionPath = (id: string) => servicePath`/v1/chat/sessions/${id}`;

export async function getChatSession(id: string): Promise<ChatSessionDetail> {
  const { session, messages } = await api.get<{
    session: ChatSessionRow & { messages?: StoredChatMessage[] | null };
    messages?: StoredChatMessage[] | null;
  }>(sessionPath(id));
  return {
    session: normalizeSessionFromRow(session),
    messages: messages ?? session.messages ?? [],
    activeRunId: session.activeRunId ?? null,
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
  const { session } = await api.post<{ session: ChatSessionRow }>(path, body);
  return { session: normalizeSessionFromRow(session) };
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
