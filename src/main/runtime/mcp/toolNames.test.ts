import { expect, test } from "vitest";
import { sanitizeServerId } from "./config";
import { decodeDesktopMcpToolName, encodeDesktopMcpToolName } from "./toolNames";

test.each([
  ["my server", "my_server"],
  [" team.docs ", "team_docs"],
  ["__a.__.b-1__", "a_b-1"],
  ["企业", null],
  ["!!!", null],
  ["", null],
])("the server %j has the id %s", (name, id) => {
  expect(sanitizeServerId(name)).toBe(id);
});

test("a tool's name leads back to its server, whatever it holds", () => {
  for (const tool of ["query", "query__all", "_x", "__", "a b/../$(c)"]) {
    const name = encodeDesktopMcpToolName("db", tool);
    expect(decodeDesktopMcpToolName(name)).toEqual({ serverId: "db", tool });
  }
  for (const name of [
    "desktop_shell_run",
    "desktop_mcp_db",
    "desktop_mcp___x",
    "desktop_mcp_a b__x",
  ]) {
    expect(decodeDesktopMcpToolName(name)).toBeNull();
  }
});
