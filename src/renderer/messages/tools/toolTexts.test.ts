import { expect, test } from "vitest";
import type { ToolPart } from "@/renderer/messages/chatMessage";
import { toolDetail } from "./toolTexts";

test.each([
  [{ file_path: "a.ts", old_string: "b = 2;\n", new_string: "b = 3;\nc" }, "-b = 2;\n+b = 3;\n+c"],
  [{ file_path: "a.ts", content: "new" }, "+new"],
  [{ file_path: "a.ts", limit: 20 }, ""],
  [{ command: "ls", content: "no file's" }, ""],
])("after a call with %j its block shows %j", (input, lines) => {
  const call = {
    type: "dynamic-tool",
    toolName: "Edit",
    toolCallId: "c1",
    state: "output-available",
  };
  expect(toolDetail({ ...call, input, output: "done" } as ToolPart)).toBe(lines);
});
