import { EventEmitter, once } from "node:events";
import type { SessionLocalEntry } from "@/bridge/localExecutor";
import { getSessionPermissionMode, setSessionPermissionMode } from "./permissions/permissions";

/** A chat session; null stands for work outside all sessions. */
export type SessionKey = string | null;

/**
 * The chat sessions that use this computer, in the order in which they came, each with the number
 * of starts that no stop has matched yet.
 */
const slots = new Map<SessionKey, number>();

/** The folder that the user chose for a chat session. It outlives the slot. */
const workspaceRoots = new Map<SessionKey, string>();

/** The sessions whose settings the page has told, whether or not they are in use. */
const learned = new Set<SessionKey>();

export function startSession(session: SessionKey): void {
  slots.set(session, (slots.get(session) ?? 0) + 1);
}

/** Answers whether the last session that used this computer has gone. */
export function stopSession(session: SessionKey): boolean {
  const starts = slots.get(session);
  if (starts === undefined) return false;
  if (starts > 1) slots.set(session, starts - 1);
  else slots.delete(session);
  return slots.size === 0;
}

/** A new chat has asked something, and the page does not know its session yet. */
let isNewChatAwaited = false;

const changes = new EventEmitter().setMaxListeners(0);

export function setNewChatAwaited(awaited: boolean): void {
  isNewChatAwaited = awaited;
  changes.emit("change");
}

/** Waits while a chat may be the new one, of which the page is still to tell what it may do. */
export async function untilChatIsKnown(session: SessionKey, signal: AbortSignal): Promise<void> {
  while (session && isNewChatAwaited && !learned.has(session)) {
    await once(changes, "change", { signal });
  }
}

/** A page that has gone stops nothing, and tells of no new chat. The next one starts what it shows. */
export function forgetStarts(): void {
  slots.clear();
  setNewChatAwaited(false);
}

export function forgetSessions(): void {
  forgetStarts();
  learned.clear();
  workspaceRoots.clear();
}

export function setWorkspaceRoot(session: SessionKey, rootPath: string | null): void {
  learned.add(session);
  if (rootPath) workspaceRoots.set(session, rootPath);
  else workspaceRoots.delete(session);
}

export function learnSettings(
  session: SessionKey,
  { workspaceRoot, permissionMode }: SessionLocalEntry,
): void {
  setWorkspaceRoot(session, workspaceRoot);
  setSessionPermissionMode(session, permissionMode);
}

/** The folder in which an agent of a session works although its chat shows none. */
export const borrowedFolder = (session: SessionKey): string | undefined =>
  workspaceRoots.has(session) ? undefined : (resolveWorkspace(session).workspaceRoot ?? undefined);

/**
 * Where an agent of a session works, and under which rules. A session without a folder may borrow
 * the first one that is in use elsewhere, but never a looser mode: the stricter of the two counts,
 * each as the user has it at the moment.
 */
export function resolveWorkspace(session: SessionKey, mayBorrow = true): SessionLocalEntry {
  const candidates = mayBorrow ? [session, ...slots.keys()] : [session];
  // The one outside all sessions is null.
  const [lender = session] = candidates.filter((candidate) => workspaceRoots.has(candidate));
  return {
    workspaceRoot: workspaceRoots.get(lender) ?? null,
    get permissionMode() {
      const modes = [session, lender].map(getSessionPermissionMode);
      return modes.find((mode) => mode !== "auto") ?? "auto";
    },
  };
}
