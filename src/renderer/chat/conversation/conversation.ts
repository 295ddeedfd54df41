import { generateId } from "ai";
import { dequal } from "dequal";
import {
  chatOfSession,
  findChat,
  nameSession,
  ownChat,
  type Question,
  type SentQuestion,
} from "@/renderer/client/chats/chatRecords";
import { listChatSessions, runIn } from "@/renderer/client/chats/chatSessions";
import {
  findSession,
  getDesktopAgentSessionsState,
  leaveRunningSession,
  publishDesktopAgentRunningSession,
  publishOpenedSession,
} from "@/renderer/client/chats/chatSessionsStore";
import { tellHost } from "@/renderer/client/chats/chatSettings";
import { setTurnStopped } from "@/renderer/client/chats/computerCalls";
import { readSession } from "@/renderer/client/chats/sessionReads";
import { formatApiError, isRetryableDesktopFetchError } from "@/renderer/client/errors";
import { DesktopHttpError } from "@/renderer/client/http";
import { insist, readNow, startPatience, unlessRefused } from "@/renderer/client/patience";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { moveDraft } from "@/renderer/composer/drafts";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { confirm } from "@/renderer/kit/questions";
import { createStore } from "@/renderer/kit/store";
import { afterWord } from "@/renderer/kit/wordComposition";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { otherHostName } from "../desktopHost";
import { showChat } from "../workspace/splitLayout";
import type { Carrier, Carriers, Ending } from "./carrier";
import { createMessageStore } from "./messageStore";
import {
  areLatest,
  endWay,
  findBegunSession,
  giveBack,
  messageOf,
  settleQuestions,
  withoutQuestion,
} from "./sentQuestions";
import { createSessionWatch } from "./sessionWatch";
import {
  type Effect,
  isRunning,
  isWatched,
  nextTurn,
  type Order,
  type Turn,
  type TurnEvent,
} from "./turn";
import { loadAgent } from "./turnSettings";

interface ConversationState {
  turn: Turn;
  /** The messages of the session have never arrived yet. */
  loading: boolean;
  /** Why they have not. */
  loadError: string | null;
  /** What went wrong with the last turn. */
  error: string | null;
}

/** How long the service may take to hear of the end of a turn that the host has told the page of. */
const SOON_MS = 200;

/** The page's own requests fail with errors that say no more than that. */
function failureText(error: unknown) {
  if (error instanceof TypeError) {
    return getDesktopShellMessages(readStoredLocale()).networkUnavailable;
  }
  return error ? formatApiError(error) : null;
}

/**
 * What is said in one chat, for all panes that show it. Once the last one has gone it rests, and only a
 * question that is on its way to the service still gets there.
 */
export function createConversation(chatId: string, carriers: Carriers) {
  const person = memberSignal();
  const record = ownChat(chatId);
  const sessionId = () => record.get().sessionId;
  let panes = 0;
  /** The questions up to the one whose turn the user has stopped. */
  let askedByStop: UiMessage[] = [];
  /** Of the messages that the session had at the last look. */
  let storedIds: string[] = [];
  const state = createStore<ConversationState>({
    turn: { phase: "resting" },
    loading: sessionId() !== null,
    loadError: null,
    error: null,
  });
  /** Nobody is asked before it is known whose chat this is. */
  let carrier: Carrier | undefined;
  let carriedBy: keyof Carriers | undefined;
  const messages = createMessageStore((stored) => carrier?.preview?.(stored) ?? stored);
  const watch = createSessionWatch(look, (error) => {
    console.warn("[DesktopAgentChat] session stream poll failed:", error);
    // Deleted elsewhere, for instance.
    const isGone = error instanceof DesktopHttpError && !isRetryableDesktopFetchError(error);
    if (isGone || !isLoaded()) change({ loading: false, loadError: formatApiError(error) });
    if (isGone) getDesktopAgentSessionsState().requestReload();
    tell(isGone ? { type: "seen", isRunning: false } : { type: "unseen" });
    return !isGone;
  });

  function replaceCarrier(kind: keyof Carriers) {
    carrier?.cut();
    carriedBy = kind;
    carrier = carriers[kind]({ chatId, messages, sessionId, throwIfStopped, moveTo, lookSoon });
    return carrier;
  }

  const carryBy = (kind: keyof Carriers) =>
    carrier && carriedBy === kind ? carrier : replaceCarrier(kind);

  /** Tells nobody of changes that change nothing. */
  function change(news: Partial<ConversationState>) {
    state.set((before) => {
      const after = { ...before, ...news };
      return dequal(before, after) ? before : after;
    });
  }

  function isLoaded() {
    const { loading, loadError } = state.get();
    return !loading && loadError === null;
  }

  function tell(event: TurnEvent) {
    const before = state.get().turn;
    const [turn, ...effects] = nextTurn(before, event);
    if (turn.phase === "stopping" && before.phase !== "stopping") {
      askedByStop = messages.drawn.get().filter(({ role }) => role === "user");
    }
    change({ turn });
    publish();
    // The list of chats still tells of the turn that has come to rest.
    if (turn.phase === "resting" && before.phase !== "resting" && !person.aborted) {
      getDesktopAgentSessionsState().requestReload();
    }
    if (!isWatched(turn)) watch.pause();
    // What the event brings with it is to be seen, too.
    else if (!isWatched(before)) queueMicrotask(watchAgain);
    for (const effect of effects) perform(effect);
    leave();
  }

  /** Tells the list of chats, and the host, which carries out nothing for a stopped turn. */
  function publish() {
    const { turn } = state.get();
    const id = sessionId();
    if (!id || person.aborted) return;
    if (turn.phase === "stopping") setTurnStopped(id, askedByStop.length);
    publishDesktopAgentRunningSession(id, panes > 0 && isRunning(turn));
  }

  function perform(effect: Effect) {
    if (effect.type === "carry") void carry(effect.order);
    else if (effect.type === "cut") carrier?.cut();
    else if (effect.type === "stopAtService") void stopAtService();
    else if (effect.type === "tell") change({ error: failureText(effect.error) });
    else takeBack(effect.order);
  }

  /**
   * A service that is away hears of it later. What is asked here meanwhile waits for it no longer than anybody has
   * patience, and then goes back with the reason.
   */
  async function stopAtService() {
    const id = sessionId();
    const hasTime = startPatience();
    let isLate = false;
    async function isStillRunning(session: string) {
      const detail = await readSession(session);
      return runIn(detail) !== null && areLatest(askedByStop, detail.messages);
    }
    async function tryToStop(session: string) {
      try {
        if (isLate && !(await isStillRunning(session))) return;
        await carrier?.stopAtService(session);
      } catch (error) {
        if (!hasTime() && isRetryableDesktopFetchError(error)) tell({ type: "unheard", error });
        isLate = true;
        throw error;
      }
    }
    try {
      // The next order waits in any case, until the question of this one has gone back.
      await (id && insist(() => tryToStop(id)));
      if (id) setTurnStopped(id, null);
    } catch (error) {
      console.warn("[DesktopAgentChat] stop session run failed:", error);
    }
    tell({ type: "stopped" });
  }

  function throwIfStopped() {
    person.throwIfAborted();
    if (state.get().turn.phase !== "stopping") return;
    throw new DOMException("Stopped before it was sent", "AbortError");
  }

  /** The question of an order that is not carried out goes back to the composer. */
  function takeBack(order: Order) {
    if (!("ask" in order)) return;
    messages.takeAway(order.ask.id);
    giveBack(record, order.ask);
  }

  /** From now on the service has the question, and the draft does without it. */
  function letGo(order: Order) {
    if ("ask" in order) endWay(record, order.ask);
  }

  async function carry(order: Order) {
    let isTaken = false;
    let ended: Ending;
    try {
      const isOpen = "pickUp" in order || (await prepare(order));
      isTaken = !isOpen;
      const onTaken = () => {
        isTaken = true;
        letGo(order);
        // A session that the answer does not name is found by its question.
        if ("ask" in order && !sessionId()) record.change({ doubtful: order.ask });
        tell({ type: "taken" });
      };
      const by = carrier;
      ended = isOpen && by ? await by.carry(order, onTaken) : { phase: "resting" };
      // The last pane has left, and the answer may go on without it.
      if (by !== carrier) ended = { phase: "lost" };
    } catch (error) {
      ended = { phase: "resting", error };
    }
    // First, or the question before this one would seem to be asked now.
    tell({ type: "ended", ...ended });
    if (isTaken) letGo(order);
    else takeBack(order);
  }

  /**
   * The question before has arrived after all, and stands in this one again. Only what was written around it
   * is still to be asked, or goes back when it is not. Answers whether there is any.
   */
  function keepRest(question: SentQuestion, arrived: SentQuestion) {
    messages.endWait(question.id);
    Object.assign(question, withoutQuestion(arrived, question), { id: generateId() });
    const isLeft = question.text !== "" || question.attachments.length > 0;
    if (isLeft) messages.await(messageOf(question));
    return isLeft;
  }

  /** Answers whether the order is still to be carried out. */
  async function prepare(order: Order) {
    const lastSeen = messages.get().at(-1)?.id;
    const { doubtful } = record.get();
    // What fails now is told when it fails again.
    await readNow(async () => carrier?.getReady?.()).catch(() => {});
    // What was said elsewhere since the last look would be dropped for good.
    await readNow(() => look(person));
    const hasArrived = doubtful !== null && record.get().doubtful === null;
    if ("ask" in order && hasArrived && !keepRest(order.ask, doubtful)) return false;
    if (!sessionId()) await readNow(meetAgent);
    if (!isLoaded()) throw new Error("The conversation is not known as a whole");
    throwIfStopped();
    // Another answer would take away what was said since, and what the user has not seen.
    if (!("ask" in order)) return messages.get().at(-1)?.id === lastSeen;
    order.ask.earlier = sessionId() ? new Set(storedIds) : await earlierChats();
    record.change({ doubtful: null });
    return true;
  }

  /** What there was before a new chat. A service that fails to list it may well take a question. */
  async function earlierChats() {
    const known = getDesktopAgentSessionsState();
    const list = known.loaded ? known : await unlessRefused(listChatSessions());
    return list && new Set(list.sessions.map(({ id }) => id));
  }

  /** In a new chat, the user may have chosen another one since. */
  async function meetAgent() {
    if (!record.get().agent) await loadAgent(chatId);
    const { agent } = record.get();
    carryBy(agent?.kind === "LOCAL_CLI_CONNECTOR" ? "localCli" : "cloud");
  }

  /** The service may have begun a new chat although its answer was lost. */
  async function findBegunChat() {
    const { doubtful } = record.get();
    if (sessionId() || !doubtful) return;
    const begun = await findBegunSession(doubtful);
    if (begun) moveTo(begun.session.id);
  }

  /** Answers whether to look again after a while. */
  async function look(signal: AbortSignal) {
    await findBegunChat();
    const id = sessionId();
    if (!id) {
      change({ loading: false, loadError: null });
      tell({ type: "unseen" });
      return false;
    }
    const detail = await readSession(id);
    if (signal.aborted) return false;
    publishOpenedSession(detail.session);
    storedIds = detail.messages.map((message) => message.id);
    const { follow, isStored, hearsEnd } = carryBy(
      detail.session.executionMode === "local_cli" ? "localCli" : "cloud",
    );
    const pickUp = follow(detail);
    if (settleQuestions((question, of) => isStored(question, of, detail.messages))) {
      change({ error: null });
    }
    change({ loading: false, loadError: null });
    const isRunning = detail.activeRunId !== null;
    if (!isRunning) setTurnStopped(id, null);
    tell({ type: "seen", isRunning, pickUp });
    return !hearsEnd?.();
  }

  function watchAgain() {
    if (panes > 0 && isWatched(state.get().turn)) void watch.start();
  }

  function lookSoon() {
    setTimeout(watchAgain, SOON_MS);
  }

  function moveTo(named: string) {
    const before = sessionId();
    if (named === before || person.aborted) return;
    getDesktopAgentSessionsState().requestReload();
    if (before) return afterWord(() => goOnIn(chatOfSession(named)));
    const openedId = findChat(named);
    if (openedId) {
      // Its link was quicker.
      moveDraft(openedId, chatId);
      showChat(chatId, (pane) => pane.chatId === openedId);
    }
    nameSession(chatId, named);
    // A stopped turn is told of first: the host carries out what a chat that it knows calls for.
    publish();
    tellHost(chatId);
  }

  /** What is being written goes on there, too. */
  function goOnIn(otherId: string) {
    moveDraft(chatId, otherId);
    showChat(otherId, (pane) => pane.chatId === chatId);
  }

  /** The turn may go on at the service, where the next pane picks it up anew. */
  function rest() {
    watch.pause();
    if (carriedBy) replaceCarrier(carriedBy);
  }

  /** No pane shows it, and nothing of it is on its way to the service. */
  function isLeft() {
    const { phase } = state.get().turn;
    return panes === 0 && phase !== "asking" && phase !== "stopping";
  }

  /** Follows nothing that no pane shows. A question that is on its way to the service still gets there. */
  function leave() {
    if (!isLeft()) return;
    const id = sessionId();
    if (id && isRunning(state.get().turn)) leaveRunningSession(id);
    publish();
    rest();
  }

  return {
    state,
    messages: messages.drawn,
    /** For each pane; answers how it leaves. */
    enter() {
      panes += 1;
      if (panes === 1) watchAgain();
      publish();
      return () => {
        panes -= 1;
        // Another pane may take the chat over right now.
        queueMicrotask(leave);
      };
    },
    isLeft,
    rest,
    /** Looks at the session again at once. */
    refresh: watchAgain,
    /** A session that was gone may be back, or may only not have reached all of the service then. */
    lost: { renew: () => void (state.get().loadError !== null && watchAgain()) },
    /** Puts the question back into the composer when the service does not take it. */
    send(question: Question) {
      // What may have arrived already stays the same question.
      const { doubtful } = record.get();
      const again = doubtful?.text === question.text ? doubtful : { id: generateId() };
      const asked: SentQuestion = { ...again, ...question };
      record.change(({ onItsWay }) => ({
        files: [],
        fileError: null,
        isBeginning: !sessionId(),
        onItsWay: [...onItsWay, asked],
      }));
      messages.await(messageOf(asked));
      tell({ type: "order", order: { ask: asked } });
    },
    /** The service drops what follows the answer. */
    async renew(messageId: string) {
      const said = messages.get();
      const lastQuestion = said.findLastIndex(({ role }) => role === "user");
      const { messageRegenerateConfirm } = getAgentChatUiMessages(readStoredLocale());
      const isLast = lastQuestion < said.findIndex(({ id }) => id === messageId);
      if (!isLast && !(await confirm(messageRegenerateConfirm, { destructive: true }))) return;
      tell({ type: "order", order: { renew: messageId } });
    },
    stop: () => tell({ type: "stop" }),
    /** For a pane that is about to give up the chat: the last one ends the running turn on this computer. */
    giveUp() {
      if (panes === 1 && !otherHostName(findSession(sessionId()))) tell({ type: "stop" });
    },
    clearError: () => change({ error: null }),
  };
}

export type Conversation = ReturnType<typeof createConversation>;
