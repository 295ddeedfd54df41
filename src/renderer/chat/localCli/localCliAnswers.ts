import { dequal } from "dequal";
import type { LocalCliRunEvent } from "@/bridge/localCli";
import { readChat } from "@/renderer/client/chats/chatRecords";
import { findSession } from "@/renderer/client/chats/chatSessionsStore";
import { changeSettings, syncSessionLocalToMain } from "@/renderer/client/chats/chatSettings";
import { abortLocalCliTurn } from "@/renderer/client/chats/localCliTurns";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { mapSessionMessagesToUiMessages } from "@/renderer/messages/sessionHistory";
import type { Carrier, ChatInHand } from "../conversation/carrier";
import { hasQuestion } from "../conversation/sentQuestions";
import {
  createLocalCliConnectorSession,
  openLocalCliTurn,
  prepareForTurn,
  throwUnlessBoundHere,
} from "./openTurn";
import {
  applyLocalCliPreviewEvent,
  createLocalCliPreviewBuffer,
  type LocalCliPreviewBuffer,
  overlayLocalCliPreview,
} from "./preview";
import { resolveLocalCliTurnErrorMessage } from "./turnFailure";

const questionIn = (messages: UiMessage[]) => messages.findLast(({ role }) => role === "user");

/**
 * Answers of a coding agent on this computer. The service keeps what was said, but the host tells
 * it sooner: the running answer is a preview until the service has caught up.
 */
export function localCliAnswers({ chatId, messages, sessionId, ...inHand }: ChatInHand): Carrier {
  let preview: LocalCliPreviewBuffer | null = null;
  let stopListening: (() => void) | undefined;
  /** The latest question, until the service shows it under an id of its own. */
  let askedId: string | null = null;
  const shownIds = new Map<string, string>();

  function endPreview() {
    preview = null;
    stopListening?.();
  }

  /** The host may tell of the turn before the service has said which one is ours. */
  function listen() {
    const early: LocalCliRunEvent[] = [];
    endPreview();
    stopListening = window.api?.localCli.onEvent((told) => {
      if (!preview) early.push(told);
      else if (preview.requestId === told.runId) {
        preview = applyLocalCliPreviewEvent(preview, told.event);
        messages.setPiece(messages.get());
        if (told.event.type === "done") inHand.lookSoon();
      }
    });
    return (requestId: string, messageId?: string) => {
      preview = early
        .filter(({ runId }) => runId === requestId)
        .reduce(
          (begun, { event }) => applyLocalCliPreviewEvent(begun, event),
          createLocalCliPreviewBuffer(requestId, messageId),
        );
      messages.draw();
    };
  }

  /** The pane shows the new session at once: its first turn may run although its answer is lost. */
  async function beginChat() {
    const { chosenAgentId, agent } = readChat(chatId);
    const named = await createLocalCliConnectorSession(chatId, chosenAgentId ?? agent?.id ?? null);
    // It works in its connector's folder, not in one that was chosen for chats with others.
    changeSettings(chatId, { workspaceRoot: null });
    inHand.moveTo(named);
    return named;
  }

  async function begin(prompt: string) {
    throwUnlessBoundHere(findSession(sessionId()));
    await prepareForTurn();
    const id = sessionId() ?? (await beginChat());
    // Only a chat that has begun tells where its agent works.
    throwUnlessBoundHere(findSession(id));
    await syncSessionLocalToMain(chatId);
    inHand.throwIfStopped();
    const show = listen();
    const { requestId, messageId } = await openLocalCliTurn(id, prompt);
    window.api?.localExecutor.expectCall(requestId).catch(() => {});
    show(requestId, messageId);
  }

  return {
    preview: (stored) => overlayLocalCliPreview(stored, preview),
    hearsEnd: () => preview?.isWorking === true,
    follow({ messages: stored, activeRunId }) {
      const known = new Map(messages.get().map((message) => [message.id, message]));
      const read = mapSessionMessagesToUiMessages(stored);
      const question = questionIn(read);
      if (askedId && question && !known.has(shownIds.get(question.id) ?? question.id)) {
        shownIds.set(question.id, askedId);
        messages.endWait(askedId);
        askedId = null;
      }
      if (!activeRunId) endPreview();
      messages.set(
        read.map((message) => {
          const current = { ...message, id: shownIds.get(message.id) ?? message.id };
          const shown = known.get(current.id);
          return dequal(shown, current) && shown ? shown : current;
        }),
      );
      return undefined;
    },
    isStored: (question, asking, stored) => asking === chatId && hasQuestion(stored, question),

    async carry(order, onTaken) {
      if (!("ask" in order)) return { phase: "resting" };
      try {
        await begin(order.ask.text);
      } catch (error) {
        endPreview();
        throw new Error(resolveLocalCliTurnErrorMessage(error));
      }
      askedId = order.ask.id;
      onTaken();
      return { phase: "followed" };
    },
    cut: endPreview,
    stopAtService: abortLocalCliTurn,
  };
}
