import { expect, test } from "vitest";
import { resolveCodexServerRequestResponse } from "./codexApprovals";

const ask = "item/commandExecution/requestApproval";
const grant = "item/permissions/requestApproval";
const permissions = { fileSystem: { write: ["/tmp"] }, network: null, other: true };
const network = { enabled: true };

/** The summary is missing where the user is not asked; whoever is asked says no. */
test.each([
  ["auto", ask, { command: "ls" }, undefined, { decision: "accept" }],
  ["normal", ask, { command: "ls" }, "Codex: ls", { decision: "decline" }],
  ["auto", ask, { command: "node -e 1" }, "Codex: node -e 1", { decision: "decline" }],
  ["auto", ask, { parsedCmd: [{ cmd: "rm x" }] }, "Codex: rm x", { decision: "decline" }],
  ["auto", ask, { command: [] }, "Codex: shell command", { decision: "decline" }],
  ["auto", "applyPatchApproval", {}, undefined, { decision: "accept" }],
  ["normal", "applyPatchApproval", { reason: "Fix" }, "Fix", { decision: "decline" }],
  [
    "auto",
    grant,
    { permissions },
    undefined,
    { permissions: { fileSystem: permissions.fileSystem }, scope: "turn" },
  ],
  [
    "auto",
    grant,
    { permissions: { network } },
    "Codex permission grant",
    { permissions: {}, scope: "turn" },
  ],
  [
    "auto",
    "mcpServer/elicitation/request",
    { elicitation: { message: "Which?" } },
    "Which?",
    { action: "decline", content: null, _meta: null },
  ],
] as const)("in mode %s, %s with %j", async (mode, method, params, summary, result) => {
  const asked: string[] = [];
  const response = await resolveCodexServerRequestResponse(
    { id: 1, method, params },
    mode,
    async (question) => {
      asked.push(question.summary);
      return false;
    },
  );
  expect(asked).toEqual(summary === undefined ? [] : [summary]);
  expect(response).toEqual({ result });
});

test("a request that this host does not know is refused by name", async () => {
  const request = { id: 1, method: "item/dance" };
  expect(await resolveCodexServerRequestResponse(request, "auto", async () => true)).toEqual({
    error: { code: -32601, message: "unsupported codex app-server request: item/dance" },
  });
});
