import type { SessionSettings } from "@/bridge/localExecutor";
import { DEFAULT_PERMISSION_MODE, migrateDesktopPermissionMode } from "@/bridge/permissionMode";
import { readStored, readStoredJson, writeStored } from "@/renderer/kit/storage";
import { currentMember, nameOfMember, subscribeMember } from "../session/memberScope";
import { createOwnedStore } from "../session/ownedStore";

/** What a chat may do on this computer. It is kept here and never told to the service. */
export type SessionLocalEntry = SessionSettings;

/** A pane without a session has settings of its own until it gets one. */
export interface SessionLocalScope {
  paneId: string;
  sessionId: string | null;
}

type Entries = Readonly<Record<string, SessionLocalEntry>>;

interface Settings {
  bySession: Entries;
  byPane: Entries;
}

const STORAGE_KEY = "zavik.desktop.sessionLocal";

const emptyEntry: SessionLocalEntry = {
  workspaceRoot: null,
  permissionMode: DEFAULT_PERMISSION_MODE,
};

/** The pane that each start begins with; only its new chat is found again after a restart. */
export const firstPaneId = () => `first-pane:${nameOfMember(currentMember())}`;

const isFilled = (value: unknown): value is string => typeof value === "string" && !!value.trim();

const fieldsOf = (value: unknown) =>
  (typeof value === "object" && value ? value : {}) as Record<string, unknown>;

function normalizeEntry(value: unknown): SessionLocalEntry {
  const { workspaceRoot, permissionMode } = fieldsOf(value);
  return {
    workspaceRoot: isFilled(workspaceRoot) ? workspaceRoot : null,
    permissionMode: migrateDesktopPermissionMode(permissionMode) ?? DEFAULT_PERMISSION_MODE,
  };
}

const normalizeEntries = (stored: unknown): Entries =>
  Object.fromEntries(
    Object.entries(fieldsOf(stored)).map(([id, entry]) => [id, normalizeEntry(entry)]),
  );

function normalizeSettings(value: unknown): Settings {
  const stored = fieldsOf(value);
  const first = firstPaneId();
  const newChat = fieldsOf(stored.byPane)[first] ?? stored.forNewChat;
  return {
    bySession: normalizeEntries(stored.bySession),
    byPane: newChat ? { [first]: normalizeEntry(newChat) } : {},
  };
}

/** Earlier versions had one folder and one mode for all chats; they go to the next new one. */
function takeOverEarlierSettings() {
  const keys = ["zavik.desktop.workspaceRoot", "zavik.desktop.permissionMode"];
  const [workspaceRoot, permissionMode] = keys.map((key) => readStored(key, (text) => text));
  if (workspaceRoot === undefined && permissionMode === undefined) return;
  const forNewChat = normalizeEntry({ workspaceRoot, permissionMode });
  const stored = readStoredJson(STORAGE_KEY, fieldsOf);
  writeStored(STORAGE_KEY, JSON.stringify({ ...stored, forNewChat }));
  for (const key of keys) writeStored(key, null);
}

takeOverEarlierSettings();
const settings = createOwnedStore<Settings>(() => ({ bySession: {}, byPane: {} }), {
  key: STORAGE_KEY,
  check: normalizeSettings,
});

const entryOf = ({ bySession, byPane }: Settings, { paneId, sessionId }: SessionLocalScope) =>
  (sessionId ? bySession[sessionId] : byPane[paneId]) ?? emptyEntry;

export const readSessionLocal = (scope: SessionLocalScope) => entryOf(settings.get(), scope);

/** For a component: what is changed in one pane shows in every pane with the same chat. */
export const useSessionLocal = (scope: SessionLocalScope) =>
  settings.use((all) => entryOf(all, scope));

export const getSessionSettings = () => settings.get().bySession;

/**
 * Tells the host what the chat may do. Without a session it counts for work outside all chats. The
 * host takes a chat for known as soon as it has the folder, so that goes last.
 */
export async function syncSessionLocalToMain(scope: SessionLocalScope) {
  const { sessionId } = scope;
  const { workspaceRoot, permissionMode } = readSessionLocal(scope);
  const host = window.api?.localExecutor;
  await Promise.all([
    host?.setPermissionMode({ sessionId, mode: permissionMode }),
    host?.setWorkspaceRoot({ sessionId, rootPath: workspaceRoot }),
  ]);
}

function tellHost(scope: SessionLocalScope) {
  syncSessionLocalToMain(scope).catch((error) =>
    console.warn("[desktop] session settings not passed on", error),
  );
}

// Work outside all chats never goes on in a folder of somebody else, or of another organisation.
subscribeMember(() => tellHost({ paneId: firstPaneId(), sessionId: null }));

export function writeSessionLocal(scope: SessionLocalScope, change: Partial<SessionLocalEntry>) {
  const { paneId, sessionId } = scope;
  const entry = { ...readSessionLocal(scope), ...change };
  settings.set(({ bySession, byPane }) =>
    sessionId
      ? { byPane, bySession: { ...bySession, [sessionId]: entry } }
      : { bySession, byPane: { ...byPane, [paneId]: entry } },
  );
  tellHost(scope);
}

const without = (entries: Entries, id: string): Entries => {
  const { [id]: _gone, ...others } = entries;
  return others;
};

/**
 * Hands a pane's settings on to the session that it has just got. What was chosen in the pane wins
 * over what the session had.
 */
export function promotePaneLocalToSession(paneId: string, sessionId: string) {
  const chosen = readSessionLocal({ paneId, sessionId: null });
  const before = readSessionLocal({ paneId, sessionId });
  const { permissionMode } = chosen.permissionMode === DEFAULT_PERMISSION_MODE ? before : chosen;
  const entry = { workspaceRoot: chosen.workspaceRoot ?? before.workspaceRoot, permissionMode };
  settings.set(({ bySession, byPane }) => ({
    bySession: { ...bySession, [sessionId]: entry },
    byPane: without(byPane, paneId),
  }));
  tellHost({ paneId, sessionId });
}

export function clearPaneLocal(paneId: string) {
  settings.set((before) => ({ ...before, byPane: without(before.byPane, paneId) }));
}

/** Drops the settings of sessions that a complete list no longer names. */
export function pruneSessionLocalEntries(
  knownSessionIds: string[],
  { listComplete }: { listComplete: boolean },
) {
  if (!listComplete) return;
  const known = new Set(knownSessionIds);
  const { bySession, byPane } = settings.get();
  const kept = Object.entries(bySession).filter(([sessionId]) => known.has(sessionId));
  if (kept.length === Object.keys(bySession).length) return;
  settings.set({ byPane, bySession: Object.fromEntries(kept) });
}

export function removeSessionLocalEntry(sessionId: string) {
  settings.set((before) => ({ ...before, bySession: without(before.bySession, sessionId.trim()) }));
}
