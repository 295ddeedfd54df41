import { AbstractChat, type ChatStatus, type ChatTransport } from "ai";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { extentOf } from "./messageExtent";
import type { MessageStore } from "./messageStore";

class StreamedChat extends AbstractChat<UiMessage> {}

/** The AI SDK's chat over a store that draws the pieces of an answer together. */
export function createStreamedChat(options: {
  messages: MessageStore;
  transport: ChatTransport<UiMessage>;
  /** The stream has ended, in whatever way; only a lost connection leaves the turn running. */
  onEnd(answer: UiMessage, isDisconnect: boolean): void;
}) {
  const { messages } = options;
  let status: ChatStatus = "ready";

  /** The unfinished answer on the screen, while the service sends it again from its beginning. */
  let repeated: UiMessage | undefined;
  const isBehind = (message: UiMessage) =>
    repeated !== undefined && extentOf(message) < extentOf(repeated);

  const chat = new StreamedChat({
    transport: options.transport,
    onFinish: ({ message, isDisconnect }) => options.onEnd(message, isDisconnect),
    state: {
      error: undefined,
      get status() {
        return status;
      },
      set status(next) {
        status = next;
        if (status === "ready" || status === "error") messages.draw();
      },
      get messages() {
        return messages.get();
      },
      set messages(next) {
        messages.set(next);
      },
      pushMessage(message) {
        if (isBehind(message)) return;
        const all = messages.get();
        // The service may keep the answer under another id than it sends it.
        messages.set([...(repeated ? all.slice(0, -1) : all), copyOf(message)]);
        repeated = undefined;
      },
      popMessage: () => messages.set(messages.get().slice(0, -1)),
      replaceMessage(index, message) {
        if (isBehind(message)) return;
        repeated = undefined;
        messages.setPiece(messages.get().with(index, copyOf(message)));
      },
      snapshot: (message) => message && structuredClone(message),
    },
  });

  async function resume() {
    const last = messages.get().at(-1);
    repeated = last?.role === "assistant" ? last : undefined;
    await chat.resumeStream();
    repeated = undefined;
  }

  return { chat, resume };
}

/** The SDK goes on writing into its own message. */
const copyOf = (message: UiMessage): UiMessage => ({
  ...message,
  parts: message.parts.map((part) => ({ ...part })),
});
