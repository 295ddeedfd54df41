import { expect, test } from "vitest";
import { mapStreamJsonRecord } from "./streamJson";

const text = (content: string) => ({ type: "text", text: content });
const message = (...content: object[]) => ({ content });

test.each([
  [
    "a whole message without pieces before it",
    [{ type: "assistant", message: message({ type: "thinking", thinking: "Hm" }, text("Yes")) }],
    [
      { type: "thinking", content: "Hm" },
      { type: "text", content: "Yes" },
    ],
  ],
  [
    "the next message after a result",
    [
      { type: "stream_event", event: { type: "text_delta", text: "One" } },
      { type: "assistant", message: message(text("One")) },
      { type: "result", is_error: true, model: "opus" },
      { type: "assistant", message: { model: "opus", ...message(text("Two")) } },
    ],
    [
      { type: "text", content: "One" },
      { type: "done", doneStatus: "failed", model: "opus" },
      { type: "status", status: "assistant-model", model: "opus" },
      { type: "text", content: "Two" },
    ],
  ],
  [
    "pieces that Cursor Agent flushes twice",
    [
      { type: "assistant", timestamp_ms: 1, message: message(text("He")) },
      { type: "assistant", timestamp_ms: 2, message: message(text("y")) },
      { type: "assistant", timestamp_ms: 3, model_call_id: "m", message: message(text("Hey")) },
      { type: "assistant", message: message(text("Hey")) },
    ],
    [
      { type: "text", content: "He" },
      { type: "text", content: "y" },
    ],
  ],
  [
    "what the agent's tools answer, without the user's own text",
    [
      {
        type: "user",
        message: message(
          text("Hello"),
          { type: "tool_result", tool_use_id: "t1", content: [text("a")] },
          { type: "tool_result", tool_use_id: "t2", content: "" },
          { type: "tool_result", tool_use_id: "t3" },
        ),
      },
    ],
    [
      { type: "tool-result", callId: "t1", output: '[{"type":"text","text":"a"}]' },
      { type: "tool-result", callId: "t2", output: "" },
    ],
  ],
  [
    "records of other kinds and shapes",
    [
      { type: "error", error: { message: "Overloaded" } },
      { type: "error", error: "x" },
      { type: "assistant", message: { content: [null, "x", { type: "text", text: 5 }] } },
      { type: "stream_event", event: { type: "content_block_delta", delta: null } },
      { type: "telemetry", size: 1 },
    ],
    [
      { type: "error", content: "Overloaded" },
      { type: "error", content: '{"type":"error","error":"x"}' },
      { type: "log", content: '{"type":"telemetry","size":1}' },
    ],
  ],
])("%s", (_case, records, events) => {
  const state = { sawPartialText: false };
  expect(records.flatMap((record) => mapStreamJsonRecord(record, state))).toEqual(events);
});
