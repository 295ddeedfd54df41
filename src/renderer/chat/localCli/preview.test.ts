import { expect, test } from "vitest";
import type { LocalCliEvent } from "@/bridge/localCli";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { localCliExecutionStatus } from "./execution";
import {
  applyLocalCliPreviewEvent,
  createLocalCliPreviewBuffer,
  overlayLocalCliPreview,
} from "./preview";

const previewOf = (...events: LocalCliEvent[]) =>
  events.reduce(applyLocalCliPreviewEvent, createLocalCliPreviewBuffer("inv1", "msg2"));

const question: UiMessage = { id: "msg1", role: "user", parts: [{ type: "text", text: "?" }] };
const answer = (text: string): UiMessage => ({
  id: "msg2",
  role: "assistant",
  parts: [{ type: "text", text }],
  metadata: { streamStatus: "streaming" },
});

test("pieces of text are joined as they come, and results find their calls", () => {
  const { parts } = previewOf(
    { type: "thinking", content: "Hm" },
    { type: "text", content: "1\n" },
    { type: "text", content: "\n" },
    { type: "text", content: "1" },
    { type: "tool-use", callId: "c1", tool: "shell", input: { command: "ls" } },
    { type: "log", content: "noise" },
    { type: "tool-result", callId: "c1", output: "README.md" },
    { type: "tool-result", callId: "c2", output: "late" },
    { type: "error", content: "" },
  );
  const done = { type: "dynamic-tool", state: "output-available" };
  expect(parts).toEqual([
    { type: "reasoning", text: "Hm" },
    { type: "text", text: "1\n\n1" },
    { ...done, toolCallId: "c1", toolName: "shell", input: { command: "ls" }, output: "README.md" },
    { ...done, toolCallId: "c2", toolName: "tool", input: {}, output: "late" },
    { type: "text", text: "CLI error" },
  ]);
});

test("the service's answer takes the preview's place once it says as much", () => {
  const preview = previewOf(
    { type: "status", status: "init", model: "claude-test-1" },
    { type: "text", content: "Hello" },
  );
  const shown = (...transcript: UiMessage[]) => overlayLocalCliPreview(transcript, preview).at(-1);
  const text = { type: "text", text: "Hello" };
  const metadata = { cliModel: "claude-test-1" };
  expect(shown(question)).toMatchObject({ id: "msg2", parts: [text], metadata });
  expect(shown(question, answer("Hel"))).toMatchObject({ parts: [text], metadata });
  const longer = answer("Hello!");
  expect(shown(question, longer)).toMatchObject({ parts: longer.parts, metadata });
});

test("what holds the agent up is shown until it goes on", () => {
  const retry = { type: "status", status: "api_retry", detail: "529 overloaded (2/10)" } as const;
  const statusAfter = (...events: LocalCliEvent[]) =>
    localCliExecutionStatus(
      overlayLocalCliPreview([question], previewOf(...events)),
      "Claude",
      "en",
    )?.text;
  expect(statusAfter(retry)).toBe("Claude is trying again: 529 overloaded (2/10)");
  expect(statusAfter({ type: "text", content: "Hello" }, retry)).toContain("529 overloaded");
  expect(statusAfter(retry, { type: "text", content: "Hello" })).toBeUndefined();
});
