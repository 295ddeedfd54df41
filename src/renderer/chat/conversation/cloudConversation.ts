import { ownChat, type Question, type SentQuestion } from "@/renderer/client/chats/chatRecords";
import {
  type ChatSessionDetail,
  getChatSession,
  listChatSessions,
  stopChatSession,
} from "@/renderer/client/chats/chatSessions";
import { getDesktopAgentSessionsState } from "@/renderer/client/chats/chatSessionsStore";
import { awaitNewChat, setTurnStopped } from "@/renderer/client/chats/computerCalls";
import { formatApiError } from "@/renderer/client/errors";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { createDesktopAgentTransport, type TurnSettings } from "./chatStream";
import {
  type ConversationPane,
  createConversationState,
  type PaneConversation,
} from "./paneConversation";
import { giveBack, settleQuestions } from "./returnedQuestion";
import { createSessionWatch } from "./sessionWatch";
import { followStoredMessages } from "./storedMessages";
import { createStreamedChat } from "./streamedChat";

interface CloudPane extends ConversationPane {
  settings(): Promise<TurnSettings>;
}

/** From the press that begins it until it has ended, also at the service. */
interface Turn {
  /** The service streams its answer. */
  isAnswered: boolean;
  /** By the user, perhaps before the service has answered. */
  isStopped: boolean;
  /** In a new chat: the service has named its session, or never will. */
  onNamed?(): void;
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

/** Until the service has ended the turn, this computer carries out nothing for it. */
async function stopAtService(sessionId: string | null) {
  if (!sessionId) return;
  setTurnStopped(sessionId, true);
  try {
    await stopChatSession(sessionId);
    setTurnStopped(sessionId, false);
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

  /** The turn that the pane shows as running. One that the user has stopped is none. */
  let running: Turn | null = null;
  /** The turn that the chat has in hand: a stopped one may still be on its way to the service. */
  let carried: Turn | null = null;
  /** Settles when every turn so far has ended. */
  let ended: Promise<unknown> = Promise.resolve();
  /** The stream has ended before its turn, as far as is known: the next look at the session tells. */
  let mayGoOn = false;
  /** Turns that have ended here, and those that have been picked up once. */
  const knownRuns = new Set<string>();
  /** Questions that the service has not taken yet. */
  const unsent = new Set<string>();
  const record = ownChat(pane.chatId);

  const watch = createSessionWatch({
    sessionId: getSessionId,
    onSession: takeOver,
    onFailure(error) {
      console.warn("[DesktopAgentChat] session stream poll failed:", error);
      if (!isLoaded) change({ loading: false, loadError: formatApiError(error) });
      if (mayGoOn) change({ running: false, mayRun: true });
    },
  });

  const { chat, messages, resume } = createStreamedChat({
    transport: createDesktopAgentTransport({
      sessionId: getSessionId,
      async turn(attachmentIds) {
        const settings = await pane.settings();
        if (carried?.isStopped || person.aborted) {
          throw new DOMException("Stopped before it was sent", "AbortError");
        }
        return { ...settings, messages: messages.get(), sessionId: getSessionId(), attachmentIds };
      },
      onAnswer,
    }),
    onEnd({ metadata }, isDisconnect) {
      mayGoOn = isDisconnect && carried?.isAnswered === true;
      if (metadata?.runId && !isDisconnect) knownRuns.add(metadata.runId);
      if (!person.aborted) getDesktopAgentSessionsState().requestReload();
    },
  });

  function takeOver({ messages: stored, activeRunId }: ChatSessionDetail) {
    const isStored = ({ id }: { id: string }) => stored.some((message) => message.id === id);
    if (settleQuestions(isStored)) change({ error: null });
    const shown = messages.get();
    const firstUnsent = shown.findIndex(({ id }) => unsent.has(id));
    const taken = firstUnsent < 0 ? shown : shown.slice(0, firstUnsent);
    const followed = followStoredMessages(taken, stored);
    if (followed !== taken) messages.set([...followed, ...shown.slice(taken.length)]);
    isLoaded = true;

    // The connection is back, and what it has cut is completed from here.
    if (mayGoOn) change({ error: null });
    mayGoOn = false;
    const isRunning = running !== null || activeRunId !== null;
    change({ loading: false, loadError: null, running: isRunning, mayRun: false });
    const sessionId = getSessionId();
    if (sessionId && !activeRunId) setTurnStopped(sessionId, false);
    if (activeRunId && !running && !knownRuns.has(activeRunId)) pickUp(activeRunId);
  }

  /** A new chat goes on as it stands; any other session is opened anew. */
  function moveTo(named: string) {
    const before = getSessionId();
    if (named === before) return;
    if (!before) change({ sessionId: named });
    pane.onSession(named, before);
  }

  /** The service may have begun a new chat although its answer was lost. */
  async function findBegunChat() {
    const earlier = record.get().doubtful?.earlier;
    if (getSessionId() || !earlier) return;
    person.throwIfAborted();
    const { sessions } = await listChatSessions();
    for (const { id } of sessions.filter((session) => !earlier.has(session.id))) {
      const { messages } = await getChatSession(id);
      const isBegun = settleQuestions(
        (asked, chatId) => chatId === pane.chatId && messages.some(({ id }) => id === asked.id),
      );
      if (!isBegun) continue;
      chat.clearError();
      return moveTo(id);
    }
  }

  const lookForBegunChat = () =>
    findBegunChat().catch((error) =>
      console.warn("[DesktopAgentChat] new chat not looked for:", error),
    );

  function onAnswer(named: string | null) {
    if (carried) carried.isAnswered = true;
    if (person.aborted) return void chat.stop();
    if (named) moveTo(named);
    const sessionId = getSessionId();
    if (!sessionId) console.warn("[desktop] missing X-Chat-Session-Id on chat/stream response");
    if (carried?.isStopped && sessionId) setTurnStopped(sessionId, true);
    carried?.onNamed?.();
    if (isClosed || carried?.isStopped) void chat.stop();
  }

  /**
   * The pane is free at once. A turn that the service has not begun yet cannot be ended there, and
   * would go on alone: it is ended as soon as the service has answered.
   */
  function stop() {
    const turn = running;
    const sessionId = getSessionId();
    running = null;
    change({ running: false, mayRun: false });
    if (sessionId) setTurnStopped(sessionId, true);
    if (turn) {
      turn.isStopped = true;
      if (turn.isAnswered) void chat.stop();
      return;
    }
    watch.pause();
    ended = ended.then(() => stopAtService(sessionId));
    void ended.then(watchAtRest);
  }

  function watchAtRest() {
    if (!running && !carried) void watch.start();
  }

  /** Begins a turn when the last one has ended. What the session says meanwhile is older. */
  async function begin(run: (turn: Turn) => Promise<void>) {
    const turn: Turn = { isAnswered: false, isStopped: false };
    running = turn;
    mayGoOn = false;
    watch.pause();
    change({ running: true, mayRun: false, error: null });

    let failure: Error | undefined;
    const before = ended;
    ended = (async () => {
      await before;
      carried = turn;
      chat.clearError();
      try {
        await run(turn);
        failure = chat.error;
      } catch (error) {
        failure = error as Error;
      }
      // Also when no answer came: the question may have arrived.
      if (turn.isStopped) await stopAtService(getSessionId());
      carried = null;
    })();
    await ended;
    if (running === turn) {
      running = null;
      change({ running: mayGoOn, error: failureText(failure) });
    }
    watchAtRest();
  }

  function pickUp(runId: string) {
    knownRuns.add(runId);
    void begin(async (turn) => {
      await resume();
      if (turn.isAnswered) return;
      chat.clearError();
      mayGoOn = true;
    });
  }

  function send(question: Question) {
    const message = messageOf(chat.generateId(), question);
    unsent.add(message.id);
    messages.set([...messages.get(), message]);
    const asked: SentQuestion = { id: message.id, ...question };
    const isDoubtful = () => record.get().doubtful?.text === question.text;
    const mayHaveArrived = isDoubtful();

    const takeAway = () => messages.set(messages.get().filter(({ id }) => id !== message.id));

    /** Answers whether the service has taken the question. */
    async function ask(turn: Turn) {
      if (turn.isStopped) return false;
      await findBegunChat();
      // What was said elsewhere since the last look would be dropped for good.
      await watch.look(person);
      if (!isLoaded) throw new Error("The conversation is not known as a whole");
      if (mayHaveArrived && !isDoubtful()) return true;
      if (!getSessionId()) {
        const { sessions } = getDesktopAgentSessionsState();
        asked.earlier = new Set(sessions.map(({ id }) => id));
        turn.onNamed = await awaitNewChat();
      }
      const attachmentIds = question.attachments.map(({ id }) => id);
      takeAway();
      await chat.sendMessage(message, { body: { attachmentIds } });
      return turn.isAnswered;
    }

    void begin(async (turn) => {
      let isTaken = false;
      try {
        isTaken = await ask(turn);
      } finally {
        unsent.delete(message.id);
        // First, or the question before this one would seem to be asked now.
        if (!isTaken && running === turn) change({ running: false });
        if (!turn.isAnswered) takeAway();
        if (!isTaken) {
          giveBack(record, asked);
          await lookForBegunChat();
        }
        turn.onNamed?.();
      }
    });
  }

  async function answerAnew(messageId: string, turn: Turn) {
    const lastSeen = messages.get().at(-1)?.id;
    await watch.look(person);
    const before = messages.get();
    // It would take away what was said since, and what the user has not seen.
    if (turn.isStopped || before.at(-1)?.id !== lastSeen) return;
    await chat.regenerate({ messageId });
    if (!turn.isAnswered) messages.set(before);
  }

  return {
    id: crypto.randomUUID(),
    kind: "cloud",
    state,
    messages: messages.drawn,
    open: () => void lookForBegunChat().then(watchAtRest),
    refresh: watchAtRest,
    close() {
      isClosed = true;
      watch.end();
      if (!carried || carried.isAnswered || person.aborted) void chat.stop();
    },
    send,
    stop,
    regenerate: (messageId) => void begin((turn) => answerAnew(messageId, turn)),
    clearError() {
      chat.clearError();
      change({ error: null });
    },
  };
}
