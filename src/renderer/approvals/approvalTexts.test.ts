import { expect, test } from "vitest";
import { foldEmptyLines, previewLine } from "./approvalTexts";

test("a question tells all that a tool is given, and long texts last", () => {
  const content = `${"很长的文字。".repeat(1000)}\npath: /tmp/harmless`;
  const input = { content, dryRun: false, path: "/etc/hosts" };
  const asked = { requestId: "1", sessionId: null, summary: "", kind: "mcp_call", tool: "write" };
  expect(previewLine({ ...asked, kind: "mcp_call", input }).split("\n")).toEqual([
    "write",
    "dryRun: false",
    "path: /etc/hosts",
    `content: ${content.split("\n")[0]}`,
    "  path: /tmp/harmless",
  ]);
});

test("empty lines push nothing out of sight", () => {
  expect(foldEmptyLines(`ls${"\n \t".repeat(80)}\nrm -rf ~`)).toBe("ls\n⋯\nrm -rf ~");
  expect(foldEmptyLines("ls\n\n\npwd")).toBe("ls\n\n\npwd");
});
