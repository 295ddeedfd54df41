import type { Approval } from "../store/computers";
import { select, store } from "../store/store";
import type { Invocation } from "./invocations";
import { bell } from "./presence";

const decisions = new Map<string, (isApproved: boolean) => void>();

export function openApprovals(hostId: string): Approval[] {
  return select(store.approval, (row) => row.hostId === hostId && row.status === "pending");
}

/** Asks the user before a tool runs. Aborting withdraws the question. */
export function askForApproval(
  id: string,
  hostId: string,
  { requestId, tool, args, sessionId = "" }: Invocation,
  signal: AbortSignal,
): Promise<boolean> {
  const status = "pending";
  store.approval.set(id, { id, hostId, requestId, sessionId, tool, argsPreview: args, status });
  bell.emit(hostId);
  return new Promise((resolve) => {
    decisions.set(id, resolve);
    signal.addEventListener("abort", () => {
      if (!decisions.delete(id)) return;
      store.approval.delete(id);
      bell.emit(hostId);
      resolve(false);
    });
  });
}

export function decideApproval(approval: Approval, isApproved: boolean): void {
  approval.status = isApproved ? "approved" : "rejected";
  decisions.get(approval.id)?.(isApproved);
  decisions.delete(approval.id);
  bell.emit(approval.hostId);
}
