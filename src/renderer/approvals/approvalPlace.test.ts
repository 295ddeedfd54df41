import { expect, test } from "vitest";
import type { PendingDesktopLocalApproval } from "@/bridge/approvals";
import type { ToolPart, UiMessage } from "@/renderer/messages/chatMessage";
import { findApprovalPlace } from "./approvalPlace";

function call(toolCallId: string, toolName = "desktop_shell_run", more = {}): ToolPart {
  const part = { type: "dynamic-tool", toolCallId, toolName, input: {} } as const;
  return { ...part, state: "input-available", ...more };
}

const conversation: UiMessage[] = [
  { id: "m1", role: "assistant", parts: [call("1")] },
  {
    id: "m2",
    role: "assistant",
    parts: [
      call("1"),
      call("2"),
      call("3", "desktop_shell_run", { state: "output-denied" }),
      call("4", "desktop_mcp_files__read"),
    ],
  },
];

test.each<[string, Partial<PendingDesktopLocalApproval>, string | undefined]>([
  ["the call that it names, in the newest answer", { toolCallId: " 1 " }, "m2 1"],
  ["the latest running call of the tool when it names none", {}, "m2 2"],
  ["no call when the one it names has ended", { toolCallId: "3" }, undefined],
  ["a call of the MCP tool", { kind: "mcp_call", tool: "desktop_mcp_files__read" }, "m2 4"],
  [
    "no call of another MCP tool",
    { kind: "mcp_call", tool: "desktop_mcp_files__write" },
    undefined,
  ],
  ["no call when the tool is not known", { kind: "mcp_call" }, undefined],
  ["no call of another kind", { kind: "workspace_write" }, undefined],
])("an approval belongs to %s", (_what, asked, place) => {
  const approval = { requestId: "r", sessionId: "s", kind: "shell_run", summary: "" } as const;
  const found = findApprovalPlace(conversation, { ...approval, ...asked });
  expect(found && `${found.messageId} ${found.toolCallId}`).toBe(place ?? null);
});
