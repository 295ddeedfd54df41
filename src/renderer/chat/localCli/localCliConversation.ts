import { dequal } from "dequal";
import type { LocalCliRunEvent } from "@/bridge/localCli";
import { ownChat, type SentQuestion } from "@/renderer/client/chats/chatRecords";
import type { ChatSessionDetail } from "@/renderer/client/chats/chatSessions";
import { getDesktopAgentSessionsState } from "@/renderer/client/chats/chatSessionsStore";
import { changeSettings, syncSettings } from "@/renderer/client/chats/chatSettings";
import { setTurnStopped } from "@/renderer/client/chats/computerCalls";
import { abortLocalCliTurn } from "@/renderer/client/chats/localCliTurns";
import { formatApiError } from "@/renderer/client/errors";
import { memberSignal } from "@/renderer/client/session/memberScope";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { extractMessageText } from "@/renderer/messages/messageText";
import { mapSessionMessagesToUiMessages } from "@/renderer/messages/sessionHistory";
import { createMessageStore } from "../conversation/messageStore";
import {
  type ConversationPane,
  createConversationState,
  type PaneConversation,
} from "../conversation/paneConversation";
import { giveBack, settleQuestions } from "../conversation/returnedQuestion";
import { createSessionWatch } from "../conversation/sessionWatch";
import { createLocalCliConnectorSession, openLocalCliTurn, prepareForTurn } from "./openTurn";
import {
  applyLocalCliPreviewEvent,
  createLocalCliPreviewBuffer,
  type LocalCliPreviewBuffer,
  overlayLocalCliPreview,
} from "./preview";
import { resolveLocalCliTurnErrorMessage, wrongHostText } from "./turnFailure";

interface LocalCliPane extends ConversationPane {
  /** The name of another computer, when the session belongs to that one. */
  wrongHost(sessionId: string | null): string | null;
}

/**
 * A conversation with a coding agent on this computer. The service keeps what was said, but the
 * host tells it sooner: the running answer is a preview until the service has caught up.
 */
export function createLocalCliConversation(
  pane: LocalCliPane,
  openedSessionId: string | null,
): PaneConversation {
  const { state, change } = createConversationState(openedSessionId);
  const getSessionId = () => state.get().sessionId;
  const messages = createMessageStore();
  let transcript: UiMessage[] = [];
  let preview: LocalCliPreviewBuffer | null = null;
  /** What the host tells while the service has not yet said which turn is ours. */
  let earlyEvents: LocalCliRunEvent[] | null = null;

  /** The latest question, until the service shows it under an id of its own. */
  let asked: UiMessage | null = null;
  const shownIds = new Map<string, string>();
  /** Of the messages that the service has; missing until it has told. */
  let storedIds = openedSessionId ? undefined : new Set<string>();
  const record = ownChat(pane.chatId);
  const isDoubtful = (text: string) => record.get().doubtful?.text === text;
  let stopListening: (() => void) | undefined;
  /** Settles when the latest question has begun its turn, or has failed to. */
  let begun: Promise<void> = Promise.resolve();
  /** Settles when the turn that was stopped last has ended, also at the service. */
  let stopped: Promise<void> = Promise.resolve();
  let isStopping = false;
  let isAsking = false;

  function show() {
    messages.set(overlayLocalCliPreview(transcript, preview));
    const answer = messages.get().findLast(({ role }) => role === "assistant");
    const cliModel = answer?.metadata?.cliModel?.trim();
    if (cliModel) change({ cliModel });
  }

  const watch = createSessionWatch({
    sessionId: getSessionId,
    onSession: takeOver,
    onFailure(error) {
      console.warn("[local-cli-bridge] cloud poll failed", error);
      if (state.get().loading) change({ loading: false, loadError: formatApiError(error) });
    },
  });

  function takeOver({ messages: stored, activeRunId }: ChatSessionDetail) {
    const known = new Map(transcript.map((message) => [message.id, message]));
    const shownId = ({ id }: { id: string }) => shownIds.get(id) ?? id;
    const read = mapSessionMessagesToUiMessages(stored);
    const question = read.findLast(({ role }) => role === "user");
    const isStored = ({ text, earlier }: SentQuestion, chatId: string) =>
      chatId === pane.chatId &&
      question !== undefined &&
      extractMessageText(question) === text &&
      earlier?.has(question.id) === false;
    if (settleQuestions(isStored)) change({ error: null });
    storedIds = new Set(read.map(({ id }) => id));
    if (question && !known.has(shownId(question))) {
      if (asked) shownIds.set(question.id, asked.id);
      asked = null;
    }
    transcript = read.map((message) => {
      const current = { ...message, id: shownId(message) };
      const shown = known.get(current.id);
      return dequal(shown, current) && shown ? shown : current;
    });
    if (!activeRunId) {
      preview = null;
      const sessionId = getSessionId();
      if (sessionId) setTurnStopped(sessionId, false);
    }
    change({ loading: false, loadError: null, running: activeRunId !== null });
    show();
  }

  function onEvent(told: LocalCliRunEvent) {
    earlyEvents?.push(told);
    if (preview?.requestId !== told.runId) return;
    preview = applyLocalCliPreviewEvent(preview, told.event);
    messages.setPiece(overlayLocalCliPreview(transcript, preview));
  }

  /** The pane shows the new session at once: its first turn may run although its answer is lost. */
  async function beginChat() {
    const { chosenAgentId, agent } = record.get();
    const connectorId = chosenAgentId ?? agent?.id ?? null;
    const sessionId = await createLocalCliConnectorSession(connectorId);
    // It works in its connector's folder, not in one that was chosen for chats with others.
    changeSettings(pane.chatId, { workspaceRoot: null });
    change({ sessionId });
    pane.onSession(sessionId, null);
    return sessionId;
  }

  /** Begins a turn, if need be in a new session. */
  async function begin(prompt: string) {
    const otherHost = pane.wrongHost(getSessionId());
    if (otherHost) throw new Error(wrongHostText(otherHost));
    const member = memberSignal();
    await prepareForTurn();
    const sessionId = getSessionId() ?? (await beginChat());
    await syncSettings(pane.chatId);
    member.throwIfAborted();
    if (isStopping) throw new DOMException("Stopped before it was sent", "AbortError");
    setTurnStopped(sessionId, false);
    const early: LocalCliRunEvent[] = [];
    earlyEvents = early;
    const opening = openLocalCliTurn(sessionId, prompt).finally(() => {
      earlyEvents = null;
    });
    const { requestId, messageId } = await opening;
    preview = early
      .filter(({ runId }) => runId === requestId)
      .reduce(
        (begun, { event }) => applyLocalCliPreviewEvent(begun, event),
        createLocalCliPreviewBuffer(requestId, messageId),
      );
    show();
  }

  async function ask(text: string) {
    const before = stopped;
    const earlier = storedIds;
    if (isDoubtful(text)) {
      change({ running: true });
      await watch.look(memberSignal()).catch(() => {});
      if (!isDoubtful(text)) return;
    }
    const question: UiMessage = {
      id: `user-${Date.now()}`,
      role: "user",
      parts: [{ type: "text", text }],
      metadata: { createdAt: new Date().toISOString() },
    };
    watch.pause();
    isAsking = true;
    asked = question;
    transcript = [...transcript, question];
    preview = null;
    change({ running: true, error: null });
    show();
    try {
      await before;
      await begin(text);
    } catch (error) {
      asked = null;
      transcript = transcript.filter((message) => message !== question);
      giveBack(record, { id: question.id, text, attachments: [], earlier });
      const failure = isStopping ? null : resolveLocalCliTurnErrorMessage(error);
      change({ running: false, error: failure });
      show();
    }
    getDesktopAgentSessionsState().requestReload();
    isAsking = false;
    if (!isStopping) void watch.start();
  }

  /** The service can only end a turn that it has begun. */
  async function abort() {
    await begun;
    const sessionId = getSessionId();
    if (!sessionId) return;
    setTurnStopped(sessionId, true);
    await abortLocalCliTurn(sessionId);
    setTurnStopped(sessionId, false);
  }

  function stop() {
    const sessionId = getSessionId();
    if (sessionId) setTurnStopped(sessionId, true);
    watch.pause();
    isStopping = true;
    change({ running: false });
    stopped = abort()
      .catch((error) => console.warn("[local-cli-bridge] abort failed", error))
      .then(() => {
        isStopping = false;
        if (!isAsking) void watch.start();
      });
  }

  return {
    id: crypto.randomUUID(),
    kind: "local-cli",
    state,
    messages: messages.drawn,
    open() {
      stopListening = window.api?.localCli.onEvent(onEvent);
      void watch.start();
    },
    refresh: () => void watch.start(),
    close() {
      stopListening?.();
      watch.end();
    },
    send({ text }) {
      begun = ask(text);
    },
    stop,
    clearError: () => change({ error: null }),
  };
}
