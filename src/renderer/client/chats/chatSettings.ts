import type { SessionLocalEntry } from "@/bridge/localExecutor";
import {
  DEFAULT_PERMISSION_MODE,
  type DesktopPermissionMode,
  migrateDesktopPermissionMode,
} from "@/bridge/permissionMode";
import { subscribeMember } from "../session/memberScope";
import { createOwnedStore } from "../session/ownedStore";
import {
  type Chat,
  changeChat,
  chats,
  firstChatId,
  isUnbegun,
  readChat,
  unbegunChat,
  useChat,
} from "./chatRecords";

/** The mode that the user chose last, in whatever chat: others begin with it. */
const latestMode = createOwnedStore<DesktopPermissionMode>(() => DEFAULT_PERMISSION_MODE, {
  key: "zavik.desktop.latestPermissionMode",
  check: (value) => migrateDesktopPermissionMode(value) ?? undefined,
});

const settingsAtFirst = (permissionMode: DesktopPermissionMode): SessionLocalEntry => ({
  workspaceRoot: null,
  permissionMode,
});

/** What a chat may do on this computer. */
export const settingsOf = ({ settings }: Chat) => settings ?? settingsAtFirst(latestMode.get());

/** For a component: what is changed in one pane shows in every pane with the same chat. */
export function useSettings(chatId: string) {
  const latest = latestMode.use();
  return useChat(chatId, ({ settings }) => settings) ?? settingsAtFirst(latest);
}

/**
 * Tells the host what the chat may do. Without a session it counts for work outside all chats. The
 * host takes a chat for known as soon as it has the folder, so that goes last.
 */
export async function syncSessionLocalToMain(chatId: string) {
  const chat = readChat(chatId);
  const { sessionId } = chat;
  const { workspaceRoot, permissionMode } = settingsOf(chat);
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

export function changeSettings(chatId: string, change: Partial<SessionLocalEntry>) {
  changeChat(chatId, (chat) => ({ settings: { ...settingsOf(chat), ...change } }));
  tellHost(chatId);
}

/** The user's own choice counts for new chats, too. */
export function choosePermissionMode(chatId: string, permissionMode: DesktopPermissionMode) {
  latestMode.set(permissionMode);
  changeSettings(chatId, { permissionMode });
  changeSettings(unbegunChat(firstChatId(), []), { permissionMode });
  for (const [id, chat] of Object.entries(chats.get())) {
    const { sessionId, settings } = chat;
    if (isUnbegun(chat) && settings) changeChat(id, { settings: { ...settings, permissionMode } });
    // Chats without a choice of their own follow.
    if (sessionId && !settings) tellHost(id);
  }
}

/** Not for a chat that a list of chats leaves out: it may be back in a moment, and would ask less then. */
export const forgetSettings = (chatId: string) => changeChat(chatId, { settings: null });
