import { expect, test } from "vitest";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { foldBlanks, previewLine } from "./approvalTexts";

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

test("blanks push nothing out of sight", () => {
  const fold = (text: string) => foldBlanks(text, getDesktopAgentMessages("en"));
  expect(fold(`ls${"\n \t".repeat(80)}\nrm -rf ~`)).toBe("ls\n⋯ 80 empty lines\nrm -rf ~");
  expect(fold(`ls${"\u00a0\t ".repeat(80)}; rm -rf ~`)).toBe("ls ⋯ ; rm -rf ~");
  expect(fold("ls\n\n\n    pwd")).toBe("ls\n\n\n    pwd");
});
