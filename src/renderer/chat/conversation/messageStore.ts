import { createStore } from "@/renderer/kit/store";
import type { UiMessage } from "@/renderer/messages/chatMessage";

const DRAW_MS = 50;

/**
 * The messages of a conversation. Screens follow `drawn`, which takes the pieces of an answer
 * together, however fast they arrive.
 */
export function createMessageStore() {
  const drawn = createStore<UiMessage[]>([]);
  let messages: UiMessage[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  function draw() {
    clearTimeout(timer);
    timer = undefined;
    drawn.set(messages);
  }

  return {
    drawn,
    get: () => messages,
    /** Shows the messages at once. */
    set(next: UiMessage[]) {
      messages = next;
      draw();
    },
    /** Shows them together with what arrives next. */
    setPiece(next: UiMessage[]) {
      messages = next;
      timer ??= setTimeout(draw, DRAW_MS);
    },
    draw,
  };
}
