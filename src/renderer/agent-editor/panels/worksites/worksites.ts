/** A channel of the organisation, such as a WeCom bot or an inbound webhook. */
interface WorksiteEndpoint {
  id: string;
  name: string;
  platform: string;
  mode: string;
}

export interface WorksitePickerEndpoint extends WorksiteEndpoint {
  blockedByOtherAgent: boolean;
  existingWorksiteIdForAgent: string | null;
}

/** How an agent behaves on a channel. */
export interface WorksiteSettings {
  name: string;
  slug: string;
  responseMode: string;
  channelFlow: string;
  /** Of worksites at a webhook only; read through `resolveWebhookWorksitePolicy`. */
  policyConfig: unknown;
}

/** An agent's place on one channel. */
export interface AgentWorksite extends WorksiteSettings {
  id: string;
  status: string;
  endpoint: WorksiteEndpoint | null;
}

export interface WorksiteCalls {
  list(agentId: string): Promise<AgentWorksite[]>;
  listEndpoints(agentId: string): Promise<WorksitePickerEndpoint[]>;
  create(
    agentId: string,
    worksite: WorksiteSettings & { endpointId: string; isActive: boolean },
  ): Promise<void>;
  update(id: string, settings: WorksiteSettings): Promise<void>;
  remove(id: string): Promise<void>;
  setActive(id: string, active: boolean): Promise<void>;
}

export const WORKSITE_RESPONSE_MODE_OPTIONS: Record<string, string> = {
  SYNC_REPLY: "同步回复 (SYNC_REPLY)",
  ASYNC_ACK_THEN_RESULT: "先确认后结果",
  SILENT_INGEST: "静默接入",
  FANOUT_INTERNAL_THEN_SUMMARY: "对内协作再汇总",
  HUMAN_APPROVAL_REQUIRED: "需人工审批",
};

export const WORKSITE_CHANNEL_FLOW_OPTIONS: Record<string, string> = {
  BIDIRECTIONAL: "双工（入站自动 + 可出站）",
  INBOUND: "仅自动入站",
  OUTBOUND: "仅出站（入站只记流水）",
};

/** An address from a name, which may have no letter that an address knows. */
export function slugifyWorksiteBase(name: string) {
  const words = name.toLowerCase().match(/[a-z0-9]+/g) ?? [];
  return words.join("-").slice(0, 48) || "worksite";
}
