import { expect, test } from "vitest";
import {
  addShellAllowlistPrefix,
  needsMcpCallConfirmation,
  needsShellConfirmation,
  setShellAllowlist,
} from "./permissions";

test.each([
  ["rm", [], true],
  ["rm", ["-rf", "x"], true],
  ["  rm   -rf x", [], true],
  ["sudo", ["ls"], true],
  ["mkfs", ["/dev/sda"], true],
  ["dd", ["if=a", "of=b"], true],
  ["rmdir", ["x"], false],
  ["/bin/rm", ["x"], false],
  ["RM", ["x"], false],
  ["mkfs.ext4", ["/dev/sda"], false],
  ["python3", ["-c", "code"], true],
  ["python3 -c code", [], true],
  ["/usr/bin/python3", ["-c", "code"], true],
  ["PYTHON.EXE", ["-c", "code"], true],
  ["node", ["script.js", "--eval=1"], true],
  ["ruby", ["-r", "json"], true],
  ["python3.11", ["-c", "code"], false],
  ["bash", ["-lc", "code"], false],
  ["bash", [], false],
  ["git", ["-c", "x=y", "status"], false],
])("%s %j is dangerous: %s", (command, args, dangerous) => {
  expect(needsShellConfirmation(command, args, "auto")).toBe(dangerous);
  // No prefix that the user trusts makes it harmless.
  setShellAllowlist([command, [command, ...args].join(" ")]);
  expect(needsShellConfirmation(command, args, "normal")).toBe(dangerous);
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
