import type { SessionLocalEntry } from "@/bridge/localExecutor";
import {
  DEFAULT_PERMISSION_MODE,
  type DesktopPermissionMode,
  migrateDesktopPermissionMode,
} from "@/bridge/permissionMode";
import { subscribeMember } from "../session/memberScope";
import { createOwnedStore } from "../session/ownedStore";
import { chats, isUnbegun, readChat, sessionOf, unbegunChat, useChat } from "./chatRecords";
import { firstChatId } from "./firstChat";
import { chatSettings, type StoredSettings, storeSettings } from "./storedSettings";

/** The mode that the user chose last, in whatever chat: others begin with it. */
const latestMode = createOwnedStore<DesktopPermissionMode>(() => DEFAULT_PERMISSION_MODE, {
  key: "zavik.desktop.latestPermissionMode",
  check: (value) => migrateDesktopPermissionMode(value) ?? undefined,
});

const settingsAtFirst = (permissionMode: DesktopPermissionMode): SessionLocalEntry => ({
  workspaceRoot: null,
  permissionMode,
});

const chosenFor = (
  { bySession, byPane }: StoredSettings,
  chatId: string,
  sessionId: string | null,
) => (sessionId ? bySession[sessionId] : byPane[chatId]);

/** What the user has chosen for a chat, if anything. */
export const chosenSettings = (chatId: string) =>
  chosenFor(chatSettings.get(), chatId, readChat(chatId).sessionId);

/** What a chat may do on this computer. */
export const settingsOf = (chatId: string) =>
  chosenSettings(chatId) ?? settingsAtFirst(latestMode.get());

/** For a component: what is changed in one pane shows in every pane with the same chat. */
export function useSettings(chatId: string) {
  const latest = latestMode.use();
  const sessionId = useChat(chatId, sessionOf);
  return chatSettings.use((all) => chosenFor(all, chatId, sessionId)) ?? settingsAtFirst(latest);
}

/**
 * Tells the host what the chat may do. Without a session it counts for work outside all chats. The
 * host takes a chat for known as soon as it has the folder, so that goes last.
 */
export async function syncSessionLocalToMain(chatId: string) {
  const { sessionId } = readChat(chatId);
  const { workspaceRoot, permissionMode } = settingsOf(chatId);
  const host = window.api?.localExecutor;
  await Promise.all([
    host?.setPermissionMode({ sessionId, mode: permissionMode }),
    host?.setWorkspaceRoot({ sessionId, rootPath: workspaceRoot }),
  ]);
}

export function tellHost(chatId: string) {
  syncSessionLocalToMain(chatId).catch((error) =>
    console.warn("[desktop] session settings not passed on", error),
  );
}

// Work outside all chats never goes on in a folder of somebody else, or of another organisation.
subscribeMember(() => tellHost(unbegunChat(firstChatId(), [])));

/** From now on the chat has settings of its own, whatever is chosen in others. */
export function keepSettings(chatId: string, change: Partial<SessionLocalEntry> = {}) {
  const { sessionId } = readChat(chatId);
  const settings = { ...settingsOf(chatId), ...change };
  if (sessionId) storeSettings("bySession", sessionId, settings);
  else storeSettings("byPane", chatId, settings);
}

export function changeSettings(chatId: string, change: Partial<SessionLocalEntry>) {
  keepSettings(chatId, change);
  tellHost(chatId);
}

/** The user's own choice counts for new chats, too. */
export function choosePermissionMode(chatId: string, permissionMode: DesktopPermissionMode) {
  latestMode.set(permissionMode);
  changeSettings(chatId, { permissionMode });
  changeSettings(unbegunChat(firstChatId(), []), { permissionMode });
  for (const id of Object.keys(chatSettings.get().byPane)) {
    if (isUnbegun(readChat(id))) keepSettings(id, { permissionMode });
  }
  // Chats without a choice of their own follow.
  for (const [id, { sessionId }] of Object.entries(chats.get())) {
    if (sessionId && !chosenSettings(id)) tellHost(id);
  }
}

/** Not for a chat that a list of chats leaves out: it may be back in a moment, and would ask less then. */
export const forgetSettings = (sessionId: string) => storeSettings("bySession", sessionId);
