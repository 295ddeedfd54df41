import { expect, test } from "vitest";
import type { ToolPart } from "@/renderer/messages/chatMessage";
import { subjectOfCall, toolDetail, toolResultText } from "./toolTexts";

const ended = (input: object, output: string) =>
  ({
    type: "dynamic-tool",
    toolName: "Edit",
    state: "output-available",
    input,
    output,
  }) as ToolPart;

test.each([
  [{ file_path: "a.ts", old_string: "b = 2;\n", new_string: "b = 3;\nc" }, "-b = 2;\n+b = 3;\n+c"],
  [{ file_path: "a.ts", content: "new" }, "+new"],
  [{ file_path: "a.ts", limit: 20 }, ""],
  [{ command: "ls", content: "no file's" }, ""],
])("after a call with %j its block shows %j", (input, lines) => {
  expect(toolDetail(ended(input, "done"))).toBe(lines);
});

test("a result is shown without the colours that it has in a terminal", () => {
  expect(toolResultText(ended({}, "\x1b[1;31mred\x1b[0m"))).toBe("red");
});

test.each([
  ["Read", { file_path: "/src/a.ts" }, { command: "", path: "/src/a.ts" }],
  ["Bash", { command: "npm test" }, { command: "npm test", path: "" }],
  ["npm test", { command: "npm test" }, null],
  [
    "desktop_shell_run",
    { command: "npm", args: ["run", "my test"] },
    { command: "npm run 'my test'", path: "" },
  ],
  ["desktop_workspace_read", { relativePath: "a.md" }, { command: "", path: "a.md" }],
  ["Task", { prompt: "Look around" }, null],
])("the folded block of %s with %j also tells %j", (toolName, input, subject) => {
  expect(subjectOfCall({ ...ended(input, ""), toolName } as ToolPart)).toEqual(subject);
});
