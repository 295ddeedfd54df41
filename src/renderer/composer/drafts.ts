import { createOwnedStore } from "@/renderer/client/session/ownedStore";

/** What is written but not sent in each chat, for as long as the window lives. */
export const desktopComposerDrafts = createOwnedStore<Record<string, string>>(() => ({}));

/** A chat that the service knows has its own draft, a new one that of its pane. */
export function desktopComposerDraftKey(paneId: string, sessionId: string | null) {
  return sessionId ? `session:${sessionId}` : `pane:${paneId}:draft`;
}

export function readDesktopComposerDraft(key: string) {
  return desktopComposerDrafts.get()[key] ?? "";
}

export function writeDesktopComposerDraft(key: string, text: string) {
  desktopComposerDrafts.set(({ [key]: _before, ...others }) =>
    text ? { ...others, [key]: text } : others,
  );
}

/** Gives back a text that could not be sent, in front of what has been written since. */
export function returnToDesktopComposerDraft(key: string, text: string) {
  const since = readDesktopComposerDraft(key);
  writeDesktopComposerDraft(key, [text, since].filter(Boolean).join("\n"));
}

/** For a new chat that has just got its session: what was written meanwhile goes along. */
export function moveDesktopComposerDraft(fromKey: string, toKey: string) {
  const text = readDesktopComposerDraft(fromKey);
  if (!text) return;
  writeDesktopComposerDraft(fromKey, "");
  returnToDesktopComposerDraft(toKey, text);
}
