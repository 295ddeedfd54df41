import { stat } from "node:fs/promises";
import { basename, join } from "node:path";
import { runForAgent } from "../agentProgram";
import { appendAuditLog } from "../auditLog";
import {
  type Invocation,
  listArgument,
  type RunTool,
  textArgument,
  work,
} from "../calls/invocation";
import { settleApproval } from "../permissions/approvals";
import {
  commandPermission,
  needsCommandConfirmation,
  needsWriteConfirmation,
} from "../permissions/permissions";
import { borrowedFolder } from "../sessionSlots";
import { shownPath } from "../shownPath";
import { assertInsideRoot } from "./containment";
import { type WriteMode, workspaceList, workspaceReadFile, workspaceWriteFile } from "./files";

/** The chat's folder, once it has answered: on a drive that has gone it holds up only this chat. */
async function rootOf({ workspaceRoot }: Invocation): Promise<string> {
  if (!workspaceRoot) throw new Error("No workspace root selected / 未选择工作区根目录");
  await stat(workspaceRoot);
  return workspaceRoot;
}

function requiredText(invocation: Invocation, name: string): string {
  const text = textArgument(invocation, name);
  if (!text) throw new Error(`${name} is required`);
  return text;
}

export const listWorkspaceFolder: RunTool = async (invocation) => {
  const root = await rootOf(invocation);
  const relativeDir = textArgument(invocation, "relativeDir") ?? ".";
  const listing = await workspaceList(root, relativeDir);
  const workspaceRootLabel = basename(root) || root;
  return JSON.stringify({ workspaceRootLabel, relativeDir, ...listing }, null, 2);
};

export const readWorkspaceFile: RunTool = async (invocation) => {
  const root = await rootOf(invocation);
  const relativePath = requiredText(invocation, "relativePath");
  const { content, truncated } = await workspaceReadFile(root, relativePath, invocation.sessionId);
  return `path: ${relativePath}\n${truncated ? "(truncated)\n" : ""}${content}`;
};

export const writeWorkspaceFile: RunTool = async (invocation) => {
  const root = await rootOf(invocation);
  const relativePath = requiredText(invocation, "relativePath");
  const content = textArgument(invocation, "content");
  if (content === undefined) throw new Error("content is required");
  const mode: WriteMode = invocation.args.mode === "overwrite" ? "overwrite" : "create";

  const kind = "workspace_write";
  const summary = `Write file (${mode}): ${relativePath}`;
  const needsConfirmation = needsWriteConfirmation(invocation.permissionMode);
  const approved = await settleApproval(invocation, needsConfirmation, () => ({
    kind,
    summary,
    relativePath: shownPath(root, join(root, relativePath)),
    borrowedFolder: borrowedFolder(invocation.sessionId),
    replaces: mode === "overwrite",
    input: { content },
  }));
  appendAuditLog({ kind, tool: invocation.tool, approved, summary });
  if (!approved) return "用户拒绝了本机文件写入 / User rejected workspace file write";

  const bytesWritten = await work(invocation, () =>
    workspaceWriteFile(root, relativePath, content, mode, invocation.sessionId),
  );
  return `path: ${relativePath}\nmode: ${mode}\nbytesWritten: ${bytesWritten}`;
};

export const runCommand: RunTool = async (invocation) => {
  const root = await rootOf(invocation);
  const command = requiredText(invocation, "command");
  const args = listArgument(invocation, "args") ?? [];
  const folder = join(root, textArgument(invocation, "cwdRelative") ?? ".");

  const kind = "shell_run";
  const summary = `Run command: ${command}`;
  const permission = commandPermission(command, args, folder);
  const needsConfirmation = needsCommandConfirmation(permission, invocation.permissionMode);
  const approved = await settleApproval(invocation, needsConfirmation, () => ({
    kind,
    summary,
    command,
    args,
    cwdRelative: shownPath(root, folder),
    borrowedFolder: borrowedFolder(invocation.sessionId),
    permission,
  }));
  appendAuditLog({ kind, tool: invocation.tool, approved, summary });
  if (!approved) return "用户拒绝了本机命令执行 / User rejected shell command execution";

  return work(invocation, async () => {
    const cwd = await assertInsideRoot(root, folder);
    // Without its folder, the system would say that there is no such program.
    await stat(cwd);
    return runForAgent(command, args, { cwd, windowsHide: false, signal: invocation.stopped });
  });
};
