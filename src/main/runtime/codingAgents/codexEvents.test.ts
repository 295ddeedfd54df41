import { expect, test } from "vitest";
import type { JsonObject } from "../json";
import { beginCodexTurn, mapCodexAppServerMessage } from "./codexEvents";

const eventsOf = (messages: JsonObject[], threadId?: string) => {
  const state = beginCodexTurn("/project", threadId);
  return messages.flatMap((message) => mapCodexAppServerMessage(message, state));
};

const started = (item: object) => ({ method: "item/started", params: { item } });
const completed = (item: object) => ({ method: "item/completed", params: { item } });
const piece = (kind: string, itemId: string, delta: string) => ({
  method: `item/${kind}`,
  params: { itemId, delta },
});

const run = {
  type: "commandExecution",
  id: "call_4",
  command: "/usr/bin/bash -lc 'ls src'",
  cwd: "/project",
  status: "inProgress",
  aggregatedOutput: null,
  exitCode: null,
};
const runs = { type: "tool-use", callId: "call_4", tool: "ls src" };
const change = {
  type: "fileChange",
  id: "call_5",
  changes: [
    { path: "/project/src/b.txt", kind: { type: "add" }, diff: "hi\n" },
    { path: "/else/c.txt", kind: { type: "delete" }, diff: "ho\n" },
    { path: "/project/d.txt", kind: { type: "update", move_path: "/project/e.txt" }, diff: "" },
  ],
  status: "inProgress",
};
const mcpCall = {
  type: "mcpToolCall",
  id: "call_6",
  server: "everything",
  tool: "get-tiny-image",
  arguments: { size: 1 },
};
const refusal = '{"type":"error","error":{"type":"refused","message":"prompt is too long"}}';

test.each<[string, JsonObject[], object[]]>([
  [
    "thoughts and messages are paragraphs",
    [
      piece("reasoning/summaryTextDelta", "item_2", "先想"),
      piece("reasoning/summaryTextDelta", "item_2", "一想。"),
      started({ type: "agentMessage", id: "item_3", text: "" }),
      piece("agentMessage/delta", "item_3", "我来"),
      piece("agentMessage/delta", "item_3", "看看。"),
      piece("agentMessage/delta", "item_4", "看好了。"),
      started({ type: "agentMessage", id: "item_5", text: "哪种颜色？\n- 红\n- 蓝" }),
      completed({ type: "agentMessage", id: "item_5", text: "哪种颜色？\n- 红\n- 蓝" }),
    ],
    [
      { type: "thinking", content: "先想" },
      { type: "thinking", content: "一想。" },
      { type: "text", content: "我来" },
      { type: "text", content: "看看。" },
      { type: "text", content: "\n\n看好了。" },
      { type: "text", content: "\n\n哪种颜色？\n- 红\n- 蓝" },
    ],
  ],
  [
    "a command shows while it runs",
    [started(run)],
    [{ ...runs, input: { command: "ls src", cwd: "/project" } }],
  ],
  [
    "what has ended tells its outcome",
    [
      completed({ ...run, status: "completed", aggregatedOutput: "a.ts\n", exitCode: 0 }),
      completed({ ...run, status: "completed", exitCode: 0 }),
      completed({ ...run, status: "declined" }),
    ],
    ["a.ts\n", "exit 0", "declined"].flatMap((output) => [
      runs,
      { type: "tool-result", callId: "call_4", output },
    ]),
  ],
  [
    "changed files are named",
    [completed({ ...change, status: "completed" })],
    [
      { type: "tool-use", tool: "src/b.txt, 删除 / Delete: /else/c.txt, d.txt → e.txt" },
      { type: "tool-result", callId: "call_5", output: "hi\n\nho\n\n" },
    ],
  ],
  [
    "a look at a picture or the web shows at what",
    [
      started({ type: "imageView", id: "call_7", path: "/project/shot.png" }),
      completed({ type: "webSearch", id: "call_8", query: "Electron 45" }),
    ],
    [
      { type: "tool-use", callId: "call_7", tool: "/project/shot.png" },
      { type: "tool-use", callId: "call_8", tool: "Electron 45" },
      { type: "tool-result", callId: "call_8", output: "Electron 45" },
    ],
  ],
  [
    "a picture that the agent has made is in view, and leads to its file",
    [
      completed({
        type: "imageGeneration",
        id: "call_9",
        result: "iVBOR",
        savedPath: "/a b/c.png",
      }),
    ],
    [
      {
        type: "text",
        content: expect.stringMatching(/^\[!\[.*c\.png\](\(file:.*\/a%20b\/c\.png\))\]\1$/),
      },
    ],
  ],
  [
    "a tool's pictures are left out",
    [
      completed({
        ...mcpCall,
        result: {
          content: [
            { type: "text", text: "A logo:" },
            { type: "image", data: "iVBOR" },
          ],
        },
      }),
      completed({ ...mcpCall, result: null, error: { message: "user rejected MCP tool call" } }),
    ],
    ["A logo:", "user rejected MCP tool call"].flatMap((output) => [
      { type: "tool-use", callId: "call_6", tool: "get-tiny-image", input: { size: 1 } },
      { type: "tool-result", callId: "call_6", output },
    ]),
  ],
  [
    "an error is told once, and a retry is none",
    [
      {
        method: "error",
        params: {
          error: {
            message: "Reconnecting... 1/5",
            additionalDetails: "unexpected status 401 Unauthorized: invalid x-api-key",
          },
          willRetry: true,
        },
      },
      { method: "error", params: { error: { message: refusal }, willRetry: false } },
      {
        method: "turn/completed",
        params: { threadId: "t1", turn: { status: "failed", error: { message: refusal } } },
      },
    ],
    [
      { type: "status", detail: "unexpected status 401 Unauthorized: invalid x-api-key" },
      { type: "error", content: "prompt is too long" },
      { type: "done", doneStatus: "failed", cliSessionId: "t1" },
    ],
  ],
  [
    "a missing login is told with its remedy",
    [{ method: "error", params: { error: { message: "unexpected status 401 Unauthorized" } } }],
    [{ type: "error", content: expect.stringMatching(/^unexpected status 401.*`codex login`/s) }],
  ],
  [
    "a thread that goes on names its model",
    [
      { id: 2, result: { thread: { id: "t1" }, model: "gpt-5-codex" } },
      { method: "account/updated", params: { threadId: "x" } },
    ],
    [{ type: "status", cliSessionId: "t1", model: "gpt-5-codex" }],
  ],
])("%s", (_case, messages, events) => {
  const told = eventsOf(messages);
  expect(told).toMatchObject(events);
});

test("what the agent leaves running is told of, since it ends with it", () => {
  const turn = (threadId: string, step: string) => ({
    method: `turn/${step}`,
    params: { threadId, turn: { status: step } },
  });
  const helped = [turn("helper", "started"), turn("helper", "completed")];
  const ended = [started(run), completed(run), turn("own", "completed")];
  expect(eventsOf([...helped, ...ended], "own")).toMatchObject([
    runs,
    { type: "tool-result" },
    { type: "done" },
  ]);

  const left = [turn("helper", "started"), started(run), turn("own", "completed")];
  expect(eventsOf(left, "own").slice(-3)).toMatchObject([
    { type: "text", content: expect.stringContaining("```sh\nls src\n```") },
    { type: "text", content: expect.stringContaining("helper agents") },
    { type: "done" },
  ]);
});
