import { simulateReadableStream, type UIMessageChunk } from "ai";
import { expect, test } from "vitest";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { createMessageStore } from "./messageStore";
import { createStreamedChat } from "./streamedChat";

const question: UiMessage = { id: "q", role: "user", parts: [{ type: "text", text: "?" }] };

test.each(["a", "another", undefined])(
  "an answer that the service sends again under the id %s stands there once",
  async (messageId) => {
    const messages = createMessageStore();
    messages.set([
      question,
      {
        id: "a",
        role: "assistant",
        parts: [{ type: "text", text: "One two" }],
      },
    ]);
    const shown: string[][] = [];
    messages.drawn.subscribe(() =>
      shown.push(
        messages.drawn
          .get()
          .map(({ parts }) => parts.map((part) => "text" in part && part.text).join("")),
      ),
    );
    const chunks: UIMessageChunk[] = [
      { type: "start", messageId },
      { type: "text-start", id: "t" },
      { type: "text-delta", id: "t", delta: "One " },
      { type: "text-delta", id: "t", delta: "two " },
      { type: "text-delta", id: "t", delta: "three" },
      { type: "text-end", id: "t" },
      { type: "finish" },
    ];
    const { resume } = createStreamedChat({
      messages,
      transport: {
        sendMessages: () => Promise.reject(),
        reconnectToStream: async () => simulateReadableStream({ chunks }),
      },
      onEnd: () => {},
    });
    await resume();
    expect(shown.at(-1)).toEqual(["?", "One two three"]);
    expect(shown.filter(([, answer]) => !answer?.startsWith("One two"))).toEqual([]);
  },
);
