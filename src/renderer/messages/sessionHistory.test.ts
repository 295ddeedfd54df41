import { expect, test } from "vitest";
import type { StoredChatMessage } from "@/renderer/client/chats/chatSessions";
import { mapSessionMessagesToUiMessages } from "./sessionHistory";

const text = (said: string) => ({ type: "text", text: said });
const log = { ...text("npm warn"), metadata: { localCliLog: true } };
const call = (toolCallId: string) => ({ toolCallId, toolName: "search", input: {} });
const openCall = { type: "dynamic-tool", ...call("c1"), state: "input-available" };

function stored(message: Partial<StoredChatMessage>): StoredChatMessage {
  return { id: "m1", role: "assistant", createdAt: "2025-03-01T08:00:00.000Z", ...message };
}

function partsOf(message: Partial<StoredChatMessage>) {
  return mapSessionMessagesToUiMessages([stored(message)])[0]?.parts;
}

/** "A" for a text, "search:output-available" for a call, else the type. */
function outline(message: Partial<StoredChatMessage>) {
  return partsOf(message)?.map((part) => {
    if (part.type === "text") return part.text;
    return "state" in part && "toolName" in part ? `${part.toolName}:${part.state}` : part.type;
  });
}

const trace = {
  steps: [
    {
      text: "A",
      dynamicToolCalls: [call("c1"), call("c2"), { ...call("c3"), state: "approval-requested" }],
      dynamicToolResults: [
        { toolCallId: "c1", output: "found", errorText: "" },
        { toolCallId: "c2", errorText: "no answer" },
      ],
    },
    { text: "B", dynamicToolCalls: [call("c4")], dynamicToolResults: [] },
  ],
};
const calls = ["search:output-available", "search:output-error", "search:approval-requested"];

test.each<[string, Partial<StoredChatMessage>, string[]]>([
  [
    "saved parts without log lines, roles of texts and what cannot be drawn",
    { parts: [text("A"), log, { type: "data-zavik-text-role" }, { type: "text" }, null, {}] },
    ["A"],
  ],
  ["content as a list", { role: "user", content: [text("A"), text("B")] }, ["A", "B"]],
  [
    "a trace whose texts add up to the answer",
    { content: "AB", metadata: { toolTrace: trace } },
    ["A", ...calls, "B", "search:input-available"],
  ],
  [
    "a trace whose texts do not",
    { content: "ABC", metadata: { toolTrace: trace } },
    [...calls, "search:input-available", "ABC"],
  ],
  [
    "a trace that knows of calls which the saved parts lack",
    { parts: [text("AB")], content: "AB", metadata: { toolTrace: trace } },
    ["A", ...calls, "B", "search:input-available"],
  ],
  [
    "a coding agent's parts",
    { content: "C", metadata: { localCliParts: [log, text("A")], toolTrace: trace } },
    ["A"],
  ],
  [
    "a coding agent's call that was stopped",
    { streamStatus: "stopped", metadata: { localCliParts: [openCall] } },
    ["search:output-available"],
  ],
  [
    "steps of text",
    { content: "", metadata: { toolTrace: null, textSteps: [{ text: "A" }, { text: " " }] } },
    ["A"],
  ],
  ["a user's plain text", { role: "user", content: "C", metadata: { toolTrace: trace } }, ["C"]],
])("reads %s", (_form, message, expected) => {
  expect(outline(message)).toEqual(expected);
});

test("adds cards and files that the parts do not hold yet", () => {
  const card = (uniqueKey: string) => ({ cardType: "zavik-event", uniqueKey, payload: {} });
  const file = { type: "file", url: "/a", filename: "a.png", mediaType: "image/png" };
  const shown = { type: "data-zavik-structured-card", id: "event:1", data: card("event:1") };
  const attached = { url: " /a ", fileName: "a.png", mimeType: "image/png" };
  const parts = partsOf({
    parts: [shown, file],
    attachments: [attached, { url: "/b", fileName: "", mimeType: "" }],
    metadata: {
      structuredCards: [card("event:1"), card("event:2"), card("event:2"), card("")],
      attachmentIds: ["ignored"],
    },
  });
  const unnamed = { url: "/b", filename: "attachment", mediaType: "application/octet-stream" };
  expect(parts).toEqual([
    shown,
    file,
    { ...shown, id: "event:2", data: card("event:2") },
    { type: "file", ...unnamed },
  ]);
  expect(partsOf({ content: "", metadata: { attachmentIds: ["x1", " "] } })?.at(-1)).toMatchObject({
    url: "/api/chat/attachments/x1/file",
    filename: "x1",
  });
});

test("keeps what is known of a message, and drops messages that are nothing but a log", () => {
  const messages = mapSessionMessagesToUiMessages([
    stored({ id: "log", parts: [log] }),
    stored({ content: "A", streamStatus: "stopped", metadata: { cliModel: " gpt " } }),
  ]);
  expect(messages).toEqual([
    {
      id: "m1",
      role: "assistant",
      parts: [text("A")],
      metadata: {
        createdAt: "2025-03-01T08:00:00.000Z",
        streamStatus: "stopped",
        cliModel: "gpt",
      },
    },
  ]);
});
