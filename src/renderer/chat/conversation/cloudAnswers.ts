import { UIMessageStreamError } from "ai";
import { runIn, stopChatSession } from "@/renderer/client/chats/chatSessions";
import { awaitNewChat } from "@/renderer/client/chats/computerCalls";
import type { Carrier, ChatInHand } from "./carrier";
import { createDesktopAgentTransport } from "./chatStream";
import { extentOf } from "./messageExtent";
import { hasQuestion } from "./sentQuestions";
import { HeldUp } from "./silentAnswer";
import { followStoredMessages } from "./storedMessages";
import { createStreamedChat } from "./streamedChat";
import { turnSettings } from "./turnSettings";

/** A connection that has brought an answer for so long is worth another one when it breaks. */
const LASTING_MS = 30_000;

/** Answers that the service streams. */
export function cloudAnswers({ chatId, messages, sessionId, ...inHand }: ChatInHand): Carrier {
  /** Turns that have ended here, and those that have been picked up in vain. */
  const knownRuns = new Set<string>();
  let onAnswer: (named: string | null) => void = () => {};
  let isBrokenOff = false;
  /** What stood here before, until the first look at the session. */
  let left = messages.get();

  const { chat, resume } = createStreamedChat({
    messages,
    transport: createDesktopAgentTransport({
      sessionId,
      async turn(attachmentIds) {
        const settings = await turnSettings(chatId);
        inHand.throwIfStopped();
        return { ...settings, messages: messages.get(), sessionId: sessionId(), attachmentIds };
      },
      arrived() {
        const last = messages.get().at(-1);
        return last?.role === "assistant" ? extentOf(last) : 0;
      },
      onAnswer: (named) => onAnswer(named),
    }),
    onEnd({ id, metadata }, isDisconnect) {
      isBrokenOff = isDisconnect;
      if (!isDisconnect) knownRuns.add(metadata?.runId ?? id).add(id);
    },
  });

  return {
    follow(session) {
      const followed = followStoredMessages(messages.get(), session.messages, left);
      left = [];
      if (followed !== messages.get()) messages.set(followed);
      const run = runIn(session);
      return run && !knownRuns.has(run) ? run : undefined;
    },
    isStored: (question, asking, stored) =>
      asking === chatId
        ? hasQuestion(stored, question)
        : stored.some(({ id }) => id === question.id),
    getReady: () => turnSettings(chatId),
    async carry(order, onTaken) {
      let isTaken = false;
      isBrokenOff = false;
      chat.clearError();
      // The computer waits with what a new chat calls for until its session is known.
      const endWait = sessionId() ? () => {} : await awaitNewChat();
      onAnswer = (named) => {
        isTaken = true;
        if (named) inHand.moveTo(named);
        else if (!sessionId())
          console.warn(
            "[desktop] missing X-Chat-Session-Id on chat/stream response; multi-turn may split into new sessions (check CORS expose_headers)",
          );
        onTaken();
        endWait();
      };
      try {
        if ("pickUp" in order) {
          const begin = performance.now();
          knownRuns.add(order.pickUp);
          await resume();
          const hasLasted = performance.now() - begin >= LASTING_MS;
          if (isBrokenOff && hasLasted) knownRuns.delete(order.pickUp);
        } else if ("renew" in order) {
          const before = messages.get();
          await chat.regenerate({ messageId: order.renew });
          if (!isTaken) messages.set(before);
        } else {
          const { ask: question } = order;
          await chat.sendMessage(messages.endWait(question.id), { body: { question } });
        }
      } finally {
        endWait();
      }
      const { error } = chat;
      // The looks at the session also bring what does not fit together.
      const isUnread = error instanceof HeldUp || error instanceof UIMessageStreamError;
      if (isTaken) return { phase: isBrokenOff || isUnread ? "lost" : "resting", error };
      // Nothing to be picked up is no failure: the next look at the session tells more.
      if ("pickUp" in order) return { phase: "lost" };
      return { phase: "resting", error };
    },
    cut: () => void chat.stop(),
    stopAtService: stopChatSession,
  };
}
