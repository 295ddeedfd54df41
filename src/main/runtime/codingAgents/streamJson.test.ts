import { expect, test } from "vitest";
import { mapStreamJsonRecord } from "./streamJson";

const text = (content: string) => ({ type: "text", text: content });
const picture = {
  type: "image",
  source: { type: "base64", data: "iVBOR", media_type: "image/png" },
};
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
          { type: "tool_result", tool_use_id: "t1", content: [text("a"), picture, text("b")] },
          { type: "tool_result", tool_use_id: "t2", content: "" },
          { type: "tool_result", tool_use_id: "t3" },
        ),
      },
    ],
    [
      { type: "tool-result", callId: "t1", output: "a\nb" },
      { type: "tool-result", callId: "t2", output: "" },
    ],
  ],
  [
    "what a helper agent answers, without the words for the model",
    [
      {
        type: "user",
        message: message({
          type: "tool_result",
          tool_use_id: "t1",
          content: [text("[For the model] The answer is …")],
        }),
        tool_use_result: { agentId: "a3fadd", content: [text("运行完了。")] },
      },
    ],
    [{ type: "tool-result", callId: "t1", output: "运行完了。" }],
  ],
  [
    "why nothing comes, and what the program says in the end",
    [
      {
        type: "system",
        subtype: "api_retry",
        attempt: 2,
        max_retries: 10,
        error_status: 401,
        error: "authentication_failed",
      },
      {
        type: "assistant",
        message: { model: "<synthetic>", ...message(text("API Error: Overloaded")) },
        error: "server_error",
      },
      { type: "result", subtype: "success", is_error: true, result: "API Error: Overloaded" },
    ],
    [
      { type: "status", status: "api_retry", detail: "401 authentication failed (2/10)" },
      { type: "error", content: "API Error: Overloaded" },
      { type: "done", doneStatus: "failed" },
    ],
  ],
  [
    "the end of the turn, but not that of an earlier task",
    [
      { type: "result", subtype: "success", origin: { kind: "task-notification" }, result: "" },
      { type: "result", subtype: "error_during_execution", is_error: true, errors: ["No disk"] },
    ],
    [
      { type: "error", content: "No disk" },
      { type: "done", doneStatus: "failed" },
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
