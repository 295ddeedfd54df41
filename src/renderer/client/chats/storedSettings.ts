import type { SessionLocalEntry } from "@/bridge/localExecutor";
import { DEFAULT_PERMISSION_MODE, migrateDesktopPermissionMode } from "@/bridge/permissionMode";
import { readStored, readStoredJson, writeStored } from "@/renderer/kit/storage";
import { filledText, recordOrNull } from "../serviceRecords";
import { createOwnedStore } from "../session/ownedStore";
import { firstChatId } from "./firstChat";

type Settings = Record<string, SessionLocalEntry>;

/** What chats may do on this computer, as it is stored. */
export interface StoredSettings {
  bySession: Settings;
  /** Of new chats, by their ids. */
  byPane: Settings;
}

const SETTINGS_KEY = "zavik.desktop.sessionLocal";

const fieldsOf = (value: unknown) => recordOrNull(value) ?? {};

function readSettings(value: unknown): SessionLocalEntry {
  const { workspaceRoot, permissionMode } = fieldsOf(value);
  return {
    workspaceRoot: filledText(workspaceRoot),
    permissionMode: migrateDesktopPermissionMode(permissionMode) ?? DEFAULT_PERMISSION_MODE,
  };
}

const readAll = (stored: unknown): Settings =>
  Object.fromEntries(Object.entries(fieldsOf(stored)).map(([id, one]) => [id, readSettings(one)]));

/** After a restart there is one new chat, which has what was chosen for the first, else the latest. */
function readStoredSettings(value: unknown, newChatId: string): StoredSettings {
  const { bySession, byPane, forNewChat } = fieldsOf(value);
  const newChats = fieldsOf(byPane);
  const first = newChats[newChatId] ?? forNewChat ?? Object.values(newChats).at(-1);
  return { bySession: readAll(bySession), byPane: first ? readAll({ [newChatId]: first }) : {} };
}

/** Earlier versions had one folder and one mode for all chats; they go to the next new one. */
function takeOverEarlierSettings() {
  const keys = ["zavik.desktop.workspaceRoot", "zavik.desktop.permissionMode"];
  const [workspaceRoot, permissionMode] = keys.map((key) => readStored(key, (text) => text));
  if (workspaceRoot === undefined && permissionMode === undefined) return;
  const forNewChat = readSettings({ workspaceRoot, permissionMode });
  const stored = readStoredJson(SETTINGS_KEY, fieldsOf);
  writeStored(SETTINGS_KEY, JSON.stringify({ ...stored, forNewChat }));
  for (const key of keys) writeStored(key, null);
}

takeOverEarlierSettings();

/**
 * What chats may do on this computer, once the user has chosen. The service is never told. It stays for
 * every chat in which something was asked, while `chats` has those that are in use.
 */
export const chatSettings = createOwnedStore<StoredSettings>(
  () => ({ bySession: {}, byPane: {} }),
  {
    key: SETTINGS_KEY,
    check: (value) => readStoredSettings(value, firstChatId()),
  },
);

/** Without settings, the chat has none of its own any more. */
export function storeSettings(
  table: keyof StoredSettings,
  id: string,
  settings?: SessionLocalEntry,
) {
  chatSettings.set((all) => {
    const { [id]: _before, ...others } = all[table];
    return { ...all, [table]: settings ? { ...all[table], [id]: settings } : others };
  });
}
