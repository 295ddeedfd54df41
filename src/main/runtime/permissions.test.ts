import { expect, test } from "vitest";
import {
  addShellAllowlistPrefix,
  needsCommandLineConfirmation,
  needsMcpCallConfirmation,
  needsShellConfirmation,
  setShellAllowlist,
} from "./permissions";

test.each([
  ["rm", ["-rf", "x"], true],
  ["  rm   -rf x", [], true],
  ["python3 -c code", [], true],
  ["bash", ["-lc", "ls"], true],
  ["rmdir", ["x"], false],
  ["git", ["-c", "x=y", "status"], false],
  // No shell reads these words.
  ["printf", ["%s", "; rm x", "$(rm x)", "'"], false],
])("%s %j is dangerous: %s", (command, args, dangerous) => {
  expect(needsShellConfirmation(command, args, "auto")).toBe(dangerous);
  // No prefix that the user trusts makes it harmless.
  setShellAllowlist([command, [command, ...args].join(" ")]);
  expect(needsShellConfirmation(command, args, "normal")).toBe(dangerous);
});

test("of the lines that a shell reads only the very one is allowed for ever", () => {
  const line = "echo hi touch x";
  setShellAllowlist([line, "cd a\nls"]);
  const asks = (line: string) => needsCommandLineConfirmation(line, "normal");
  expect([asks(line), asks("echo  hi touch x "), asks("cd a\nls")]).toEqual([false, false, false]);
  expect([asks("echo hi\ntouch x"), asks(`${line} y`), asks("cd a ls")]).toEqual([
    true,
    true,
    true,
  ]);
});

test("a trusted prefix covers whole words only, whatever the blanks", () => {
  setShellAllowlist(["git  log", "git log ", " "]);
  expect(addShellAllowlistPrefix("npm test")).toEqual(["git log", "npm test"]);
  expect(addShellAllowlistPrefix(" ")).toEqual(["git log", "npm test"]);
  const asks = (command: string, ...args: string[]) =>
    needsShellConfirmation(command, args, "normal");
  expect([asks("git", "log"), asks("git   log --oneline")]).toEqual([false, false]);
  expect([asks("git", "status"), asks("git", "logs"), asks("git")]).toEqual([true, true, true]);
});

test("of the tools of local servers those that may write are asked about", () => {
  const asks = (name: string, schema = "") => needsMcpCallConfirmation(name, schema, "auto");
  expect(asks("desktop_mcp_docs__search", "Search the docs")).toBe(false);
  expect(asks("desktop_mcp_docs__CreatePage")).toBe(true);
  expect(asks("desktop_mcp_runner__list")).toBe(true);
  expect(asks("desktop_mcp_docs__search", '{"properties":{"input":{}}}')).toBe(true);
  expect(needsMcpCallConfirmation("desktop_mcp_docs__search", "", "normal")).toBe(true);
});
