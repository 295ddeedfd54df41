import { expect, test } from "vitest";
import { setShellAllowlist } from "../permissions/permissions";
import type { AgentQuestion } from "./backend";
import { resolveCodexServerRequestResponse } from "./codexApprovals";

const run = "item/commandExecution/requestApproval";
const change = "item/fileChange/requestApproval";
const grant = "item/permissions/requestApproval";
const shell = (script: string) => ({ command: `/usr/bin/bash -lc '${script}'`, itemId: "call_4" });
const added = { path: "b.txt", kind: { type: "add" }, diff: "+hi" };
const deleted = { path: "c.txt", kind: { type: "delete" }, diff: "-ho" };
const fileSystem = { write: ["/tmp"] };

const mcpCall = {
  serverName: "files",
  mode: "form",
  _meta: {
    codex_approval_kind: "mcp_tool_call",
    tool_name: "write_file",
    tool_params: { path: "/project/b.txt", content: "hi" },
  },
  message: 'Allow the files MCP server to run tool "write_file"?',
};
const appCall = (tool_name: string) => ({
  serverName: "codex_apps",
  _meta: { codex_approval_kind: "mcp_tool_call", tool_name, connector_name: "Google Calendar" },
});

setShellAllowlist(["cd /project && npm test"]);

/** Null stands where the user is not asked. Whoever is asked says no. */
test.each<[string, string, object, Partial<AgentQuestion> | null, object]>([
  ["auto", run, shell("mkdir d && ls"), null, { decision: "accept" }],
  [
    "auto",
    run,
    shell("mkdir d && rm -rf d"),
    { kind: "shell_run", command: "mkdir d && rm -rf d", toolCallId: "call_4" },
    { decision: "decline" },
  ],
  [
    "auto",
    run,
    shell("apply_patch <<EOF\n*** Begin Patch\n*** Delete File: c.txt\n*** End Patch\nEOF\nls"),
    { kind: "shell_run", permission: undefined },
    { decision: "decline" },
  ],
  ["normal", run, shell("ls"), { command: "ls", summary: "Codex: ls" }, { decision: "decline" }],
  ["normal", run, shell("npm test"), null, { decision: "accept" }],
  ["normal", run, shell("npm test && id"), { kind: "shell_run" }, { decision: "decline" }],
  ["auto", run, {}, { summary: "Codex: shell command" }, { decision: "decline" }],
  ["auto", change, { reason: null }, { kind: "workspace_write" }, { decision: "decline" }],
  [
    "normal",
    change,
    { reason: null },
    {
      kind: "workspace_write",
      relativePath: "b.txt\n删除 / Delete: c.txt",
      input: { "b.txt": "+hi", "删除 / Delete: c.txt": "-ho" },
      summary: "Codex file change",
    },
    { decision: "decline" },
  ],
  [
    "auto",
    grant,
    { permissions: { fileSystem, network: null } },
    null,
    { permissions: { fileSystem }, scope: "turn" },
  ],
  [
    "auto",
    grant,
    { permissions: { network: { enabled: true } } },
    { summary: "Codex permission grant" },
    { permissions: {}, scope: "turn" },
  ],
  [
    "auto",
    "mcpServer/elicitation/request",
    mcpCall,
    { kind: "mcp_call", tool: "files · write_file", input: mcpCall._meta.tool_params },
    { action: "decline", content: null, _meta: null },
  ],
  [
    "auto",
    "mcpServer/elicitation/request",
    appCall("google_calendar_search_events"),
    null,
    { action: "accept", content: null, _meta: null },
  ],
  [
    "auto",
    "mcpServer/elicitation/request",
    appCall("google_calendar_respond_event"),
    { tool: "codex_apps · google_calendar_respond_event" },
    { action: "decline", content: null, _meta: null },
  ],
  [
    "auto",
    "mcpServer/elicitation/request",
    { serverName: "files", message: "Which folder?" },
    { kind: "workspace_write", summary: "Which folder?" },
    { action: "decline", content: null, _meta: null },
  ],
])("in mode %s, %s with %j", async (mode, method, params, question, result) => {
  const asked: AgentQuestion[] = [];
  const response = await resolveCodexServerRequestResponse(
    { id: 0, method, params },
    "/project",
    { changes: [added, deleted] },
    mode === "auto" ? "auto" : "normal",
    async (about) => asked.push(about) === 0,
  );
  expect(asked).toMatchObject(question ? [question] : []);
  expect(response).toEqual({ result });
});

test("a change that deletes no file asks nobody where less is asked", async () => {
  const request = { id: 1, method: change };
  expect(
    await resolveCodexServerRequestResponse(
      request,
      "",
      { changes: [added] },
      "auto",
      async () => false,
    ),
  ).toEqual({ result: { decision: "accept" } });
});

test("a request that this host does not know is refused by name", async () => {
  const request = { id: 1, method: "item/dance" };
  expect(
    await resolveCodexServerRequestResponse(request, "", {}, "auto", async () => true),
  ).toEqual({
    error: { code: -32601, message: "unsupported codex app-server request: item/dance" },
  });
});
