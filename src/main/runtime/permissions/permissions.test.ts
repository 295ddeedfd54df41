import { expect, test } from "vitest";
import {
  addShellAllowlistPrefix,
  commandPermission,
  linePermission,
  needsCommandConfirmation,
  needsMcpCallConfirmation,
  setShellAllowlist,
  toolPermission,
} from "./permissions";

test.each([
  ["rm", ["-rf", "x"], true],
  ["  rm   -rf x", [], true],
  ["python3", ["-c", "code"], true],
  ["bash", ["-lc", "ls"], true],
  ["rmdir", ["x"], false],
  ["rmdir", ["/S", "/Q", "x"], true],
  ["del", ["x"], true],
  ["git", ["-c", "x=y", "status"], false],
  // No shell reads these words.
  ["printf", ["%s", "; rm x", "$(rm x)", "'"], false],
])("%s %j is asked about in every mode: %s", (command, args, isAsked) => {
  const permission = commandPermission(command, args, ".");
  const asks = (mode: "auto" | "normal") => needsCommandConfirmation(permission, mode);
  setShellAllowlist([]);
  expect([asks("auto"), asks("normal")]).toEqual([isAsked, true]);
});

test("only the very line that the user has allowed runs unasked, and only in its folder", () => {
  setShellAllowlist(["cd /a && echo hi touch x", "", "cd /a && rm x"]);
  expect(addShellAllowlistPrefix("cd /a && git commit -m 'a b'")).toEqual([
    "cd /a && echo hi touch x",
    "cd /a && rm x",
    "cd /a && git commit -m 'a b'",
  ]);
  const asksIn = (folder: string) => (line: string) =>
    needsCommandConfirmation(linePermission(line, folder), "normal");
  expect(["echo hi touch x", "git commit -m 'a b'"].filter(asksIn("/a"))).toEqual([]);
  const others = ["echo hi\ntouch x", "echo hi touch x\u00a0", "echo hi touch  x", "echo", "rm x"];
  expect(others.filter(asksIn("/a"))).toEqual(others);
  expect(["/a/", "/b", "/a/b"].map((folder) => asksIn(folder)("echo hi touch x"))).toEqual([
    false,
    true,
    true,
  ]);

  const asksAbout = (...args: string[]) =>
    needsCommandConfirmation(commandPermission("git", args, "/a"), "normal");
  expect(asksAbout("commit", "-m", "a b")).toBe(false);
  expect(asksAbout("commit", "-m", "a", "b")).toBe(true);
});

const asksAboutTool = (tool: string, mode: "auto" | "normal", server = "maps") =>
  needsMcpCallConfirmation(tool, toolPermission(tool, `${server}__${tool}`), mode);

test("of the tools of MCP servers only those that are called readers run unasked", () => {
  const asks = (tool: string) => asksAboutTool(tool, "auto");
  const readers = ["read_text_file", "listIssues", "slack_get_users", "get-library-docs", "search"];
  expect(readers.filter(asks)).toEqual([]);
  const others = "write_file merge_pull_request query getOrCreatePage find_and_replace mark_read";
  expect(others.split(" ").filter(asks)).toEqual(others.split(" "));
  expect(asksAboutTool("search", "normal")).toBe(true);
});

test("a tool that the user always allows runs unasked, unless it is called a writer", () => {
  setShellAllowlist(["maps__geo", "maps__delete_list", "maps__drop-table"]);
  const asks = (tool: string) => asksAboutTool(tool, "normal");
  expect(["geo", "delete_list", "drop-table"].map(asks)).toEqual([false, true, true]);
  expect(asksAboutTool("geo", "normal", "other")).toBe(true);
});
