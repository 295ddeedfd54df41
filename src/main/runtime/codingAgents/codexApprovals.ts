import { resolve } from "node:path";
import { writtenWords } from "@/bridge/approvals";
import type { DesktopPermissionMode } from "@/bridge/permissionMode";
import { asText, firstText, isJsonObject, type JsonObject, objectOf, textOf } from "../json";
import { withoutShell } from "../permissions/commandLine";
import {
  linePermission,
  needsCommandConfirmation,
  needsMcpCallConfirmation,
  toolPermission,
} from "../permissions/permissions";
import { shownPath } from "../shownPath";
import type { AgentQuestion } from "./backend";
import { changedFiles, deletesFiles, deletesFilesByPatch } from "./codexFiles";

export const isCodexServerRequest = (message: JsonObject): boolean =>
  message.id !== undefined && textOf(message.method) !== "" && !message.result && !message.error;

function extractCodexCommandPreview({ command, parsedCmd }: JsonObject) {
  const words = Array.isArray(command) ? writtenWords(command.map(asText)) : "";
  const [parsed] = Array.isArray(parsedCmd) ? parsedCmd : [];
  return withoutShell(words || textOf(command) || firstText(parsed, "cmd"));
}

/** What a tool of an MCP server is asked about with; null when the server itself asks something. */
function mcpCallOf({ serverName, _meta }: JsonObject) {
  const call = objectOf(_meta);
  if (call.codex_approval_kind !== "mcp_tool_call") return null;
  const fullName = textOf(call.tool_name);
  // The tools of an app begin with its name: what they do stands behind it.
  const app = `${textOf(call.connector_name).toLowerCase().replace(/\W+/g, "_")}_`;
  const name = fullName.startsWith(app) ? fullName.slice(app.length) : fullName;
  const tool = [textOf(serverName), fullName].filter(Boolean).join(" · ");
  const permission = toolPermission(name, tool);
  const input = objectOf(call.tool_params);
  return { name, question: { kind: "mcp_call", tool, permission, input } } as const;
}

/** The permissions that were asked for, unchanged. */
function grantOf(params: JsonObject): JsonObject {
  const { network, fileSystem } = objectOf(params.permissions);
  return { ...(network != null && { network }), ...(fileSystem != null && { fileSystem }) };
}

/**
 * The answer to a request of the app server: its "result", or the "error" that says that this host
 * knows no such request. What a change of files does is told by its item alone.
 */
export async function resolveCodexServerRequestResponse(
  message: JsonObject,
  folder: string,
  item: JsonObject,
  permissionMode: DesktopPermissionMode,
  requestApproval: (question: AgentQuestion) => Promise<boolean>,
): Promise<{ result: JsonObject } | { error: JsonObject }> {
  const params = objectOf(message.params);
  const toolCallId = firstText(params, "callId", "itemId", "id") || undefined;
  const reason = textOf(params.reason);
  const isAuto = permissionMode === "auto";
  const decide = async (needsConfirmation: boolean, question: AgentQuestion) =>
    !needsConfirmation ||
    (await requestApproval({ toolCallId, reason: reason || undefined, ...question }));

  switch (message.method) {
    case "item/commandExecution/requestApproval":
    case "execCommandApproval": {
      const { line: command, shell } = extractCodexCommandPreview(params);
      const place = resolve(folder, textOf(params.cwd));
      const permission = deletesFilesByPatch(command)
        ? undefined
        : linePermission(command, place, shell);
      const accepted = await decide(needsCommandConfirmation(permission, permissionMode), {
        kind: "shell_run",
        command,
        cwdRelative: shownPath(folder, place),
        permission,
        summary: reason || `Codex: ${command || "shell command"}`,
      });
      return { result: { decision: accepted ? "accept" : "decline" } };
    }
    case "item/fileChange/requestApproval":
    case "applyPatchApproval": {
      const path = firstText(params, "path", "filePath", "relativePath");
      const files = changedFiles(item, folder);
      const accepted = await decide(!isAuto || deletesFiles(item), {
        kind: "workspace_write",
        relativePath: path || Object.keys(files).join("\n") || undefined,
        input: files,
        summary: reason || "Codex file change",
      });
      return { result: { decision: accepted ? "accept" : "decline" } };
    }
    case "item/permissions/requestApproval":
    case "permissions/requestApproval": {
      const wanted = isJsonObject(params.permissions) ? params.permissions : params;
      const accepted = await decide(!isAuto || wanted.network != null, {
        kind: "workspace_write",
        input: wanted,
        summary: reason || "Codex permission grant",
      });
      return { result: { permissions: accepted ? grantOf(params) : {}, scope: "turn" } };
    }
    case "mcpServer/elicitation/request": {
      const summary =
        firstText(params, "message", "prompt") || firstText(params.elicitation, "message");
      const call = mcpCallOf(params);
      const isAsked =
        !call || needsMcpCallConfirmation(call.name, call.question.permission, permissionMode);
      const accepted = await decide(isAsked, {
        kind: "workspace_write",
        summary: summary || "Codex MCP elicitation",
        ...call?.question,
      });
      const action = accepted ? "accept" : "decline";
      return { result: { action, content: null, _meta: null } };
    }
    default: {
      const text = `unsupported codex app-server request: ${message.method}`;
      return { error: { code: -32601, message: text } };
    }
  }
}
