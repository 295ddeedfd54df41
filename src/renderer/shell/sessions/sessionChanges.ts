import { useCallback, useState } from "react";
import { leaveSession } from "@/renderer/chat/workspace/splitLayout";
import { chatOfSession } from "@/renderer/client/chats/chatRecords";
import {
  archiveChatSession,
  type ChatSessionSummary,
  renameChatSession,
} from "@/renderer/client/chats/chatSessions";
import {
  chatSessions,
  getDesktopAgentSessionsState,
} from "@/renderer/client/chats/chatSessionsStore";
import { forgetSettings } from "@/renderer/client/chats/chatSettings";
import { formatApiError } from "@/renderer/client/errors";
import { carryOut } from "@/renderer/client/orders";
import { inMemberOrder } from "@/renderer/client/session/memberScope";
import { dropDraft } from "@/renderer/composer/drafts";
import { isMotionReduced } from "@/renderer/kit/motion";
import { loadDesktopAgentSessions } from "./chatList";
import { beginOwnChange, endOwnChange, isDesktopSessionViewed } from "./viewedSessions";

/** How long a row takes to leave the list, as the style sheet has it (`--motion-exit`). */
const ARCHIVE_EXIT_MS = 180;

/** One change of a chat after another, so that the last one stands. */
const changeChat = (id: string, change: () => Promise<unknown>) =>
  inMemberOrder(`chat:${id}`, () => carryOut(change, change));

async function renameSession(session: ChatSessionSummary, title: string) {
  const { id } = session;
  const viewed = isDesktopSessionViewed(session);
  if (viewed) beginOwnChange(id);
  try {
    await chatSessions.change(
      (sessions) => sessions.map((each) => (each.id === id ? { ...each, title } : each)),
      () => changeChat(id, () => renameChatSession(id, title)),
    );
    await loadDesktopAgentSessions();
  } finally {
    if (viewed) endOwnChange(id, getDesktopAgentSessionsState().sessions);
  }
}

/** Settles when the row has had the time to leave. */
async function archiveSession(id: string) {
  const exit = new Promise((resolve) =>
    setTimeout(resolve, isMotionReduced() ? 0 : ARCHIVE_EXIT_MS),
  );
  // Also when nobody answers, since it may be done.
  const reload = () => void loadDesktopAgentSessions();
  await Promise.all([changeChat(id, () => archiveChatSession(id)), exit]).finally(reload);
  chatSessions.put((sessions) => sessions.filter((session) => session.id !== id));
  forgetSettings(id);
  dropDraft(chatOfSession(id));
}

/** What the user changes in the list of chats. The functions stay the same between drawings. */
export function useSessionChanges() {
  const [error, setError] = useState<string | null>(null);
  /** The chats on their way out of the list, however long the service takes for each. */
  const [leavingIds, setLeavingIds] = useState<readonly string[]>([]);

  const attempt = useCallback(async (work: () => Promise<void>) => {
    setError(null);
    await work().catch((failure) => setError(formatApiError(failure)));
  }, []);

  const rename = useCallback(
    (session: ChatSessionSummary, title: string) => attempt(() => renameSession(session, title)),
    [attempt],
  );

  const archive = useCallback(
    async ({ id }: ChatSessionSummary) => {
      setLeavingIds((ids) => [...ids, id]);
      await attempt(async () => {
        await archiveSession(id);
        leaveSession(id);
      });
      setLeavingIds((ids) => ids.filter((each) => each !== id));
    },
    [attempt],
  );

  return { error, leavingIds, rename, archive };
}
