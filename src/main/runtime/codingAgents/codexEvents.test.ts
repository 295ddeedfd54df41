import { expect, test } from "vitest";
import { mapCodexAppServerMessage } from "./codexEvents";

const run = { type: "commandExecution", id: "i1", command: "ls" };

test.each([
  [
    { method: "thread/started", params: { thread: { id: "th1", model: "gpt" } } },
    [{ type: "status", status: "thread-started", cliSessionId: "th1", model: "gpt" }],
  ],
  [
    { method: "item/reasoning/textDelta", params: { delta: "Hm" } },
    [{ type: "thinking", content: "Hm" }],
  ],
  [{ method: "item/agentMessage/delta", params: { delta: "" } }, []],
  [
    { method: "item/completed", params: { item: { ...run, exitCode: 0 } } },
    [
      { type: "tool-use", callId: "i1", tool: "ls", input: { ...run, exitCode: 0 } },
      { type: "tool-result", callId: "i1", output: "exit 0" },
    ],
  ],
  [{ method: "item/completed", params: { item: { ...run, id: undefined } } }, []],
  [{ method: "item/completed", params: { item: { type: "agentMessage", id: "i2" } } }, []],
  [
    { method: "item/tool/call", params: { itemId: "i3", name: "find", arguments: { q: 1 } } },
    [{ type: "tool-use", callId: "i3", tool: "find", input: { q: 1 } }],
  ],
  [
    { method: "item/tool/result", params: { itemId: "i3", result: [1] } },
    [{ type: "tool-result", callId: "i3", output: "[1]" }],
  ],
  [{ method: "account/updated", params: { threadId: "x" } }, []],
  [{ method: "error", params: { code: 5 } }, [{ type: "error", content: '{"code":5}' }]],
])("%j", (message, events) => {
  expect(mapCodexAppServerMessage(message)).toEqual(events);
});
