import { expect, test } from "vitest";
import { defaultConnectorName } from "./connectors";

test.each([
  [null, "Claude Code"],
  ["/home/linyue/my-repo/", "Claude Code · my-repo"],
  ["C:\\code\\repo", "Claude Code · repo"],
])("the folder %s names a connector", (workspaceRoot, name) => {
  expect(defaultConnectorName("Claude Code", workspaceRoot)).toBe(name);
});
