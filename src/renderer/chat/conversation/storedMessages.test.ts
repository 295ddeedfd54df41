import { expect, test } from "vitest";
import type { StoredChatMessage } from "@/renderer/client/chats/chatSessions";
import type { UiMessage, UiMessagePart } from "@/renderer/messages/chatMessage";
import { followStoredMessages } from "./storedMessages";

const said = (text: string, state?: "streaming"): UiMessagePart => ({ type: "text", text, state });
const call = (toolCallId: string): UiMessagePart => ({
  type: "dynamic-tool",
  toolCallId,
  toolName: "search",
  state: "input-available",
  input: {},
});

const question: UiMessage = { id: "q", role: "user", parts: [said("?")] };
const answer = (...parts: UiMessagePart[]): UiMessage => ({ id: "a", role: "assistant", parts });

const stored = (id: string, ...parts: UiMessagePart[]): StoredChatMessage => ({
  id,
  role: id.startsWith("q") ? "user" : "assistant",
  createdAt: "",
  streamStatus: "done",
  parts,
});

const texts = (messages: UiMessage[]) =>
  messages.map(({ parts }) =>
    parts.map((part) => ("text" in part ? part.text : part.type)).join(" "),
  );

test.each([
  {
    what: "what was said elsewhere follows, in whichever form the own answer is stored",
    shown: [question, answer(said("Hi"))],
    known: [
      stored("q", said("?")),
      stored("a", said("Hi "), said("there")),
      stored("q2", said("!")),
    ],
    after: ["?", "Hi", "!"],
  },
  {
    what: "an answer that broke off here is completed",
    shown: [question, answer(said("Hi th", "streaming"))],
    known: [stored("q", said("?")), stored("a", said("Hi there"))],
    after: ["?", "Hi there"],
  },
  {
    what: "an answer of which less is stored stays",
    shown: [question, answer(call("1"), call("2"))],
    known: [stored("q", said("?")), stored("a", call("1"))],
    after: ["?", "dynamic-tool dynamic-tool"],
  },
  {
    what: "an answer made anew elsewhere takes the place of what it has replaced",
    shown: [question, answer(said("Hi")), { ...question, id: "q2" }],
    known: [stored("q", said("?")), stored("a2", said("Hello")), stored("q3", said("!"))],
    after: ["?", "Hello", "!"],
  },
  {
    what: "what the service has lost stays",
    shown: [{ ...answer(said("Before")), id: "a0" }, question, answer(said("Hi th", "streaming"))],
    known: [stored("a0", said("Before"))],
    after: ["Before", "?", "Hi th"],
  },
])("$what", ({ shown, known, after }) => {
  expect(texts(followStoredMessages(shown, known))).toEqual(after);
});

test("what was changed or deleted while nobody followed the session is so for whoever comes back", () => {
  const shown = [question, answer(said("Hi")), { ...question, id: "q2" }];
  const known = [stored("q", said("?")), stored("a", said("Hello"))];
  expect(texts(followStoredMessages(shown, known, shown))).toEqual(["?", "Hello"]);
});

test("a look that brings nothing new leaves the very same messages", () => {
  const shown = [question, answer(said("Hi"))];
  expect(followStoredMessages(shown, [stored("q", said("?")), stored("a", said("Hi"))])).toBe(
    shown,
  );
});
