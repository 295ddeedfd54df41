import type { DesktopPermissionMode } from "@/bridge/localExecutor";
import { DEFAULT_PERMISSION_MODE, migrateDesktopPermissionMode } from "@/bridge/permissionMode";
import { readStored, readStoredJson, writeStored } from "@/renderer/kit/storage";
import { getDesktopAuthSnapshot } from "../session/auth";
import { readStoredUserProfile } from "../session/profile";

/** What a chat may do on this computer. It is kept here and never told to the service. */
export interface SessionLocalEntry {
  workspaceRoot: string | null;
  permissionMode: DesktopPermissionMode;
  /** Whose session it is; missing for a pane and in what earlier versions have stored. */
  organizationId?: string;
  personId?: string;
}

/** A pane without a session has settings of its own until it gets one. */
export interface SessionLocalScope {
  paneId: string;
  sessionId: string | null;
}

interface StoredSettings {
  bySession: Map<string, SessionLocalEntry>;
  byPane: Map<string, SessionLocalEntry>;
}

const STORAGE_KEY = "zavik.desktop.sessionLocal";

// Earlier versions had one folder and one mode for all chats.
const LEGACY_ROOT_KEY = "zavik.desktop.workspaceRoot";
const LEGACY_MODE_KEY = "zavik.desktop.permissionMode";

const emptyEntry: SessionLocalEntry = {
  workspaceRoot: null,
  permissionMode: DEFAULT_PERMISSION_MODE,
};

const isFilled = (value: unknown): value is string => typeof value === "string" && !!value.trim();

const fieldsOf = (value: unknown) =>
  (typeof value === "object" && value ? value : {}) as Record<string, unknown>;

function normalizeEntry(value: unknown): SessionLocalEntry {
  const { workspaceRoot, permissionMode, organizationId, personId } = fieldsOf(value);
  return {
    workspaceRoot: isFilled(workspaceRoot) ? workspaceRoot : null,
    permissionMode: migrateDesktopPermissionMode(permissionMode) ?? DEFAULT_PERMISSION_MODE,
    ...(isFilled(organizationId) && { organizationId }),
    ...(isFilled(personId) && { personId }),
  };
}

const normalizeEntries = (stored: unknown) =>
  new Map(Object.entries(fieldsOf(stored)).map(([id, entry]) => [id, normalizeEntry(entry)]));

function writeSettings({ bySession, byPane }: StoredSettings) {
  const stored = {
    bySession: Object.fromEntries(bySession),
    byPane: Object.fromEntries(byPane),
    migratedLegacy: true,
  };
  writeStored(STORAGE_KEY, JSON.stringify(stored));
}

function readSettings(): StoredSettings {
  const stored = readStoredJson(STORAGE_KEY, fieldsOf) ?? {};
  const settings = {
    bySession: normalizeEntries(stored.bySession),
    byPane: normalizeEntries(stored.byPane),
  };
  if (stored.migratedLegacy !== true) writeSettings(settings);
  return settings;
}

function storeEntry(
  settings: StoredSettings,
  { paneId, sessionId }: SessionLocalScope,
  entry: SessionLocalEntry,
) {
  const { tokens, profile } = getDesktopAuthSnapshot();
  const organizationId = tokens?.organizationId ?? entry.organizationId;
  const personId = profile?.id ?? entry.personId;
  if (sessionId) settings.bySession.set(sessionId, { ...entry, organizationId, personId });
  else settings.byPane.set(paneId, entry);
  writeSettings(settings);
  return entry;
}

function readLegacyEntry(): SessionLocalEntry | null {
  const entry = normalizeEntry({
    workspaceRoot: readStored(LEGACY_ROOT_KEY, (path) => path),
    permissionMode: readStored(LEGACY_MODE_KEY, (mode) => mode),
  });
  const chosen = entry.workspaceRoot || entry.permissionMode !== DEFAULT_PERMISSION_MODE;
  return chosen ? entry : null;
}

/** The first chat without settings takes over the ones that earlier versions had for all. */
export function readSessionLocal(scope: SessionLocalScope): SessionLocalEntry {
  const { paneId, sessionId } = scope;
  const settings = readSettings();
  const stored = sessionId ? settings.bySession.get(sessionId) : settings.byPane.get(paneId);
  if (stored) return stored;

  const legacy = readLegacyEntry();
  if (!legacy) return emptyEntry;
  const entry = storeEntry(settings, scope, legacy);
  writeStored(LEGACY_ROOT_KEY, null);
  writeStored(LEGACY_MODE_KEY, null);
  return entry;
}

export function writeSessionLocal(scope: SessionLocalScope, change: Partial<SessionLocalEntry>) {
  const entry = { ...readSessionLocal(scope), ...change };
  return storeEntry(readSettings(), scope, entry);
}

/**
 * Hands a pane's settings on to the session that it has just got. What was chosen in the pane wins
 * over what the session had.
 */
export function promotePaneLocalToSession(paneId: string, sessionId: string) {
  const chosen = readSessionLocal({ paneId, sessionId: null });
  const settings = readSettings();
  const before = settings.bySession.get(sessionId) ?? emptyEntry;
  const { permissionMode } = chosen.permissionMode === DEFAULT_PERMISSION_MODE ? before : chosen;
  settings.byPane.delete(paneId);
  const entry = { workspaceRoot: chosen.workspaceRoot ?? before.workspaceRoot, permissionMode };
  return storeEntry(settings, { paneId, sessionId }, entry);
}

/**
 * Drops the settings of sessions that a complete list of their organisation and their user no
 * longer names. A session that is named belongs to these two from then on.
 */
export function pruneSessionLocalEntries(
  knownSessionIds: string[],
  list: { listComplete: boolean; organizationId: string | null },
) {
  const { listComplete, organizationId } = list;
  if (!organizationId) return;
  const personId = readStoredUserProfile()?.id;
  const settings = readSettings();
  const known = new Set(knownSessionIds);
  let changed = false;
  for (const [sessionId, entry] of settings.bySession) {
    const own = entry.organizationId === organizationId && entry.personId === personId;
    if (known.has(sessionId) && !own) {
      settings.bySession.set(sessionId, { ...entry, organizationId, personId });
      changed = true;
    } else if (listComplete && own && !known.has(sessionId)) {
      settings.bySession.delete(sessionId);
      changed = true;
    }
  }
  if (changed) writeSettings(settings);
}

export function removeSessionLocalEntry(sessionId: string) {
  const settings = readSettings();
  if (settings.bySession.delete(sessionId.trim())) writeSettings(settings);
}

/** Tells the host what the chat may do. Without a session it counts for work outside all chats. */
export async function syncSessionLocalToMain(scope: SessionLocalScope) {
  const { sessionId } = scope;
  const { workspaceRoot, permissionMode } = readSessionLocal(scope);
  const host = window.api?.localExecutor;
  await host?.setWorkspaceRoot({ sessionId, rootPath: workspaceRoot });
  await host?.setPermissionMode({ sessionId, mode: permissionMode });
}
