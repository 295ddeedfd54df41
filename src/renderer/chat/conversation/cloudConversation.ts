import { type ChatSessionDetail, stopChatSession } from "@/renderer/client/chats/chatSessions";
import { getDesktopAgentSessionsState } from "@/renderer/client/chats/chatSessionsStore";
import { zavikConfig } from "@/renderer/client/config";
import { formatApiError } from "@/renderer/client/errors";
import { desktopAuth } from "@/renderer/client/session/auth";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { desktopComposerDraftKey } from "@/renderer/composer/drafts";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { mapSessionMessagesToUiMessages } from "@/renderer/messages/sessionHistory";
import { createDesktopAgentTransport, type TurnSettings } from "./chatStream";
import {
  type ConversationPane,
  createConversationState,
  type PaneConversation,
  type Question,
} from "./paneConversation";
import { createQuestionReturn } from "./returnedQuestion";
import { createSessionWatch } from "./sessionWatch";
import { followStoredMessages } from "./storedMessages";
import { createStreamedChat } from "./streamedChat";

interface CloudPane extends ConversationPane {
  settings(sessionId: string | null): Promise<TurnSettings>;
  /** The service has taken the question with its files. */
  onSent(question: Question): void;
}

/** The text of a message that has files alone. */
const ATTACHMENTS_ONLY = "[附件]";

const messageOf = (id: string, { text, attachments }: Question): UiMessage => ({
  id,
  role: "user",
  parts: [
    { type: "text", text: text || ATTACHMENTS_ONLY },
    ...attachments.map(({ mimeType, fileName, url }) => ({
      type: "file" as const,
      mediaType: mimeType,
      filename: fileName,
      url,
    })),
  ],
  metadata: { createdAt: new Date().toISOString() },
});

/** The page's own requests fail with errors that say no more than that. */
function failureText(error: Error | undefined) {
  if (error instanceof TypeError) {
    return getDesktopShellMessages(readStoredLocale()).networkUnavailable;
  }
  return error ? formatApiError(error) : null;
}

async function stopAtService(sessionId: string) {
  try {
    const auth = await desktopAuth();
    if (auth) await stopChatSession(zavikConfig.apiBaseUrl, sessionId, auth);
  } catch (error) {
    console.warn("[DesktopAgentChat] stop session run failed:", error);
  }
}

/**
 * A conversation whose answers the service streams. While none streams in, the pane keeps an eye
 * on the session: on what is said elsewhere, and on turns that it can pick up.
 */
export function createCloudConversation(
  pane: CloudPane,
  openedSessionId: string | null,
): PaneConversation {
  const { state, change } = createConversationState(openedSessionId);
  const getSessionId = () => state.get().sessionId;
  const person = memberSignal();
  let isClosed = false;
  let isLoaded = openedSessionId === null;

  /** How far the running turn has come. */
  let progress: "none" | "asked" | "answered" = "none";
  /** The stream has ended before its turn, as far as is known: the next look at the session tells. */
  let mayGoOn = false;
  let asked: Question | null = null;
  /** The user has stopped the turn before the service has answered. */
  let isUnwanted = false;
  let stopped: Promise<void> | undefined;
  /** Turns that have ended here, and those that have been picked up once. */
  const knownRuns = new Set<string>();
  const returned = createQuestionReturn(() => desktopComposerDraftKey(pane.id, getSessionId()));

  const watch = createSessionWatch({
    sessionId: getSessionId,
    onSession: takeOver,
    onFailure(error) {
      console.warn("[DesktopAgentChat] session stream poll failed:", error);
      if (!isLoaded) change({ loading: false, loadError: formatApiError(error) });
      if (mayGoOn) change({ running: false });
    },
  });

  const { chat, messages, resume } = createStreamedChat({
    transport: createDesktopAgentTransport({
      sessionId: getSessionId,
      async turn(attachmentIds) {
        await stopped;
        if (!isLoaded) await watch.look(person);
        if (!isLoaded) throw new Error("The conversation is not known as a whole");
        const settings = await pane.settings(getSessionId());
        if (isUnwanted) throw new DOMException("Stopped before it was sent", "AbortError");
        return { ...settings, messages: messages.get(), sessionId: getSessionId(), attachmentIds };
      },
      onAnswer,
    }),
    onEnd({ metadata }, isDisconnect) {
      mayGoOn = isDisconnect && progress === "answered";
      if (metadata?.runId && !isDisconnect) knownRuns.add(metadata.runId);
      if (!person.aborted) getDesktopAgentSessionsState().requestReload();
    },
  });

  function takeOver({ messages: stored, activeRunId }: ChatSessionDetail) {
    const isStored = ({ id }: { id: string }) => stored.some((message) => message.id === id);
    if (returned.settle(isStored)) change({ error: null });
    const shown = messages.get();
    const followed = isLoaded
      ? followStoredMessages(shown, stored)
      : [...mapSessionMessagesToUiMessages(stored), ...shown.filter((one) => !isStored(one))];
    if (followed !== shown) messages.set(followed);
    isLoaded = true;

    const isAsking = progress !== "none";
    change({ loading: false, loadError: null, running: isAsking || activeRunId !== null });
    if (activeRunId && !isAsking && !knownRuns.has(activeRunId)) pickUp(activeRunId);
  }

  function onAnswer(named: string | null) {
    progress = "answered";
    if (person.aborted) return void chat.stop();
    if (asked) pane.onSent(asked);
    const before = getSessionId();
    if (named && named !== before) {
      // A new chat goes on as it stands; any other session is opened anew.
      if (!before) change({ sessionId: named });
      pane.onSession(named, before);
    } else if (!named && !before) {
      console.warn("[desktop] missing X-Chat-Session-Id on chat/stream response");
    }
    if (isUnwanted) stop();
    else if (isClosed) void chat.stop();
  }

  function stop() {
    if (progress === "asked" && !isUnwanted) {
      // A turn that the service has not begun yet cannot be ended there, and would go on alone.
      isUnwanted = true;
      return;
    }
    const sessionId = getSessionId();
    stopped = sessionId ? stopAtService(sessionId) : undefined;
    void chat.stop();
    if (progress === "none") void stopped?.then(watch.start);
  }

  /** Lets an answer stream in. What the session says meanwhile is older than the stream. */
  async function turn(run: () => Promise<void>) {
    watch.pause();
    progress = "asked";
    mayGoOn = false;
    isUnwanted = false;
    change({ running: true, error: null });
    await run();
    progress = "none";
    asked = null;
    change({ running: mayGoOn, error: failureText(chat.error) });
    await stopped;
    if (progress === "none") void watch.start();
  }

  function pickUp(runId: string) {
    knownRuns.add(runId);
    void turn(async () => {
      await resume();
      if (progress === "answered") return;
      chat.clearError();
      mayGoOn = true;
    });
  }

  async function ask(question: Question) {
    if (returned.mayHaveArrived(question.text)) {
      await watch.look(person).catch(() => {});
      if (!returned.mayHaveArrived(question.text)) return;
    }
    asked = question;
    const message = messageOf(chat.generateId(), question);
    const attachmentIds = question.attachments.map(({ id }) => id);
    await chat.sendMessage(message, { body: { attachmentIds } });
    if (progress === "answered") return;
    messages.set(messages.get().filter(({ id }) => id !== message.id));
    returned.giveBack({ id: message.id, text: question.text });
  }

  async function answerAnew(messageId: string) {
    const before = messages.get();
    await chat.regenerate({ messageId });
    if (progress !== "answered") messages.set(before);
  }

  return {
    id: crypto.randomUUID(),
    kind: "cloud",
    state,
    messages: messages.drawn,
    open: () => void watch.start(),
    refresh() {
      if (progress === "none") void watch.start();
    },
    close() {
      isClosed = true;
      watch.end();
      if (progress !== "asked" || person.aborted) void chat.stop();
    },
    send: (question) => void turn(() => ask(question)),
    stop,
    regenerate: (messageId) => void turn(() => answerAnew(messageId)),
    clearError() {
      chat.clearError();
      change({ error: null });
    },
  };
}
