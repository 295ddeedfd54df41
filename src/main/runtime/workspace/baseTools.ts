import type { DesktopTool } from "@/bridge/localExecutor";

const text = { type: "string" };

/** The tools that every computer offers. The service and its models read these texts. */
export const BASE_TOOL_MANIFEST: DesktopTool[] = [
  {
    name: "desktop_workspace_list",
    description:
      "List files under the Zavik Desktop local workspace. Prefer this over claiming no local filesystem access. Result includes workspaceRootLabel.",
    parameters: {
      type: "object",
      properties: {
        relativeDir: { ...text, description: "Directory relative to workspace root." },
      },
    },
  },
  {
    name: "desktop_workspace_read",
    description: "Read a text file from the Zavik Desktop local workspace.",
    parameters: {
      type: "object",
      properties: {
        relativePath: { ...text, description: "File path relative to workspace root." },
      },
      required: ["relativePath"],
    },
  },
  {
    name: "desktop_workspace_write",
    description: "Write a text file in the Zavik Desktop local workspace.",
    parameters: {
      type: "object",
      properties: {
        relativePath: text,
        content: text,
        mode: { ...text, enum: ["create", "overwrite"] },
      },
      required: ["relativePath", "content"],
    },
  },
  {
    name: "desktop_shell_run",
    description: "Run a shell command in the Zavik Desktop local workspace.",
    parameters: {
      type: "object",
      properties: {
        command: text,
        args: { type: "array", items: text },
        cwdRelative: text,
      },
      required: ["command"],
    },
  },
];
