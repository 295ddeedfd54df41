import { createStore } from "@/renderer/kit/store";
import type { UiMessage } from "@/renderer/messages/chatMessage";

const DRAW_MS = 50;

/**
 * The messages of a conversation. Screens follow `drawn`, which takes the pieces of an answer
 * together, however fast they arrive, and has the questions that the service has yet to take.
 */
export function createMessageStore(draft = (messages: UiMessage[]) => messages) {
  const drawn = createStore<UiMessage[]>([]);
  let messages: UiMessage[] = [];
  let waiting: UiMessage[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  function draw() {
    clearTimeout(timer);
    timer = undefined;
    drawn.set(draft(waiting.length > 0 ? [...messages, ...waiting] : messages));
  }

  /** Shows the messages at once. */
  function set(next: UiMessage[]) {
    messages = next;
    draw();
  }

  return {
    drawn,
    get: () => messages,
    set,
    /** Shows them together with what arrives next. */
    setPiece(next: UiMessage[]) {
      messages = next;
      timer ??= setTimeout(draw, DRAW_MS);
    },
    draw,
    await(question: UiMessage) {
      waiting = [...waiting, question];
      draw();
    },
    /** Answers the question, which somebody else shows from now on. */
    endWait(id: string) {
      const ended = waiting.find((question) => question.id === id);
      waiting = waiting.filter((question) => question.id !== id);
      draw();
      return ended;
    },
    /** The service has not taken the question. */
    takeAway(id: string) {
      waiting = waiting.filter((question) => question.id !== id);
      set(messages.filter((message) => message.id !== id));
    },
  };
}

export type MessageStore = ReturnType<typeof createMessageStore>;
