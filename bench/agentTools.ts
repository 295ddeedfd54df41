import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { installTestDesktop } from "../dev/testing/desktop";
import type { RunTool } from "../src/main/runtime/calls/invocation";

installTestDesktop();

export const workspace = mkdtempSync(join(tmpdir(), "workspace-"));

/** The most that one call reads or writes. */
export const longText = "x".repeat(524_288);

/** Calls a tool as an agent does whom nobody needs to ask about. */
export const callTool = (run: RunTool, args: Record<string, unknown>) =>
  run({
    requestId: "call1",
    tool: run.name,
    args,
    sessionId: null,
    preApproved: false,
    workspaceRoot: workspace,
    permissionMode: "auto",
    scope: { personId: "", organizationId: "", apiBaseUrl: "" },
    stopped: new AbortController().signal,
    signedOut: new AbortController().signal,
  });

/** The time that twenty runs take, one after another. */
export async function timeOf(run: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  for (let i = 0; i < 20; i++) await run();
  return performance.now() - start;
}
