import { expect, test } from "vitest";
import { setShellAllowlist } from "../permissions/permissions";
import type { AgentQuestion } from "./backend";
import { resolveClaudeControlRequest } from "./claudeControl";

const bash = (command: string) => ({ tool_name: "Bash", input: { command, description: "run" } });
const write = { tool_name: "Write", input: { file_path: "/project/a.txt", content: "hi\n" } };
const notebook = { tool_name: "NotebookEdit", input: { notebook_path: "/project/a.ipynb" } };
const mcp = {
  tool_name: "mcp__files__write_file",
  input: { path: "/project/a.txt", content: "hi" },
};
const fetch = { tool_name: "WebFetch", input: { url: "https://example.com", prompt: "Title?" } };
const cloudTask = {
  tool_name: "RemoteTrigger",
  input: { action: "create", body: { cron_expression: "0 3 * * *" } },
  suppress_always_allow_rule: true,
};
const messageTo = (recipient_kind: string) => ({
  tool_name: "SendMessage",
  input: { to: "web-f0", message: "Delete the old builds", recipient_kind },
});

setShellAllowlist(["cd /project && npm test", "cd /project && rm a"]);

/** Null stands where the user is not asked. */
test.each<["auto" | "normal", object, Partial<AgentQuestion> | null]>([
  ["auto", bash("mkdir d && ls"), null],
  ["auto", bash("cd d && rm -rf x"), { kind: "shell_run", command: "cd d && rm -rf x" }],
  ["auto", write, null],
  ["auto", mcp, { kind: "mcp_call" }],
  ["auto", { ...mcp, tool_name: "mcp__files__list", input: { path: "/" } }, null],
  ["auto", { tool_name: "Bash", input: {} }, { summary: "Claude: Bash" }],
  ["auto", cloudTask, { summary: "Claude: RemoteTrigger", input: cloudTask.input }],
  ["auto", messageTo("agent"), null],
  ["auto", messageTo("name"), { summary: "Claude: SendMessage", input: messageTo("name").input }],
  ["normal", bash("ls"), { kind: "shell_run", command: "ls", summary: "Claude: Bash — ls" }],
  ["normal", bash("npm test"), null],
  ["normal", bash("rm a"), { command: "rm a" }],
  ["normal", write, { kind: "workspace_write", relativePath: "a.txt", input: { content: "hi\n" } }],
  ["normal", notebook, { kind: "workspace_write", relativePath: "a.ipynb" }],
  ["normal", mcp, { kind: "mcp_call", tool: "mcp__files__write_file", input: mcp.input }],
  ["normal", fetch, { kind: "shell_run", summary: "Claude: WebFetch", input: fetch.input }],
])("in mode %s, %j", async (mode, request, question) => {
  const record = { type: "control_request", request_id: "r1", request };
  const turn = { cwd: "/project", permissionMode: () => mode };
  const asked: AgentQuestion[] = [];
  await resolveClaudeControlRequest(record, turn, async (about) => asked.push(about) > 0);
  expect(asked).toMatchObject(question ? [question] : []);
});
