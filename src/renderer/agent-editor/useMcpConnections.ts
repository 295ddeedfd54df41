import { useState } from "react";
import { DesktopHttpError } from "@/renderer/client/http";
import { riskConfirmMessage } from "@/renderer/client/mcpAccess/accessRisks";
import {
  type McpProbeState,
  probeMcpConnection,
  setAgentMcpUnattended,
} from "@/renderer/client/mcpAccess/connectionTools";
import { confirm } from "@/renderer/kit/questions";
import { createStore } from "@/renderer/kit/store";
import { toast } from "@/renderer/kit/toast";
import type { AgentFormValues } from "./agentFormValues";
import { failureText } from "./failureText";
import { lockAllowlistIfMissing, pruneMcpToolAllowlists } from "./toolAllowlists";

function probeFailure(error: unknown): McpProbeState {
  const status = error instanceof DesktopHttpError ? error.status : null;
  if (status === 404) return { status: "error", message: "连接不存在" };
  // A reply that can't be read gives no reason.
  if (error instanceof SyntaxError) return { status: "error", message: "连通失败" };
  const isForbidden = status === 401 || status === 403;
  return { status: "error", message: failureText(error, isForbidden ? "无权限" : "连通失败") };
}

/** How long a connection may take to name its tools. */
const PROBE_LIMIT_MS = 30_000;

const giveUp = () =>
  new Promise<McpProbeState>((resolve) => {
    setTimeout(resolve, PROBE_LIMIT_MS, { status: "error", message: "连通失败" });
  });

const namesOf = (tools: { name: string }[]) => tools.map(({ name }) => name);

type Change = (change: (values: AgentFormValues) => Partial<AgentFormValues>) => void;

/** Which connections the agent may use, and what is known of their tools. */
export function useMcpConnections(change: Change) {
  const [probes] = useState(() => createStore<Record<string, McpProbeState>>({}));
  const [locks] = useState(() => new Set<Promise<void>>());
  /** What each connection has offered last. A later probe that fails takes nothing back. */
  const [seen] = useState(() => new Map<string, string[]>());

  async function probe(connectionId: string) {
    const show = (state: McpProbeState) =>
      probes.set((others) => ({ ...others, [connectionId]: state }));
    show({ status: "loading" });
    const call = probeMcpConnection(connectionId);
    const state = await Promise.race([call.catch(probeFailure), giveUp()]);
    if (state.status === "ok") seen.set(connectionId, namesOf(state.tools));
    show(state);
    return state;
  }

  async function lockToPresentTools(connectionId: string) {
    const state = await probe(connectionId);
    if (state.status !== "ok") return;
    change(({ mcpConnectionIds: chosen, mcpToolAllowlists: lists }) =>
      chosen.includes(connectionId)
        ? { mcpToolAllowlists: lockAllowlistIfMissing(lists, connectionId, namesOf(state.tools)) }
        : {},
    );
  }

  /** What a connection offers when it is chosen is all that the agent gets of it. */
  function toggle(connectionId: string, chosen: boolean) {
    change((values) => {
      const others = values.mcpConnectionIds.filter((id) => id !== connectionId);
      if (chosen) return { mcpConnectionIds: [...others, connectionId] };
      const mcpToolAllowlists = pruneMcpToolAllowlists(values.mcpToolAllowlists, others);
      return { mcpConnectionIds: others, mcpToolAllowlists };
    });
    if (!chosen) return;
    const lock = lockToPresentTools(connectionId).finally(() => locks.delete(lock));
    locks.add(lock);
  }

  async function allowUnattended() {
    const risk = riskConfirmMessage({ allowUnattended: true });
    if (risk && !(await confirm(risk))) return;
    const { ok, error } = await setAgentMcpUnattended();
    if (!ok) toast.error(error);
  }

  /**
   * The tools that were seen here, by connection. Waits for those of connections that were chosen
   * just now, since without a list an agent may use everything.
   */
  async function probedTools() {
    await Promise.all(locks);
    return Object.fromEntries(seen);
  }

  return { probes: probes.use(), probe, toggle, allowUnattended, probedTools };
}
