import { AgentKind } from "@/renderer/client/agents/agents";
import type { SuggestedPrompt } from "@/renderer/client/chats/agentBootstrap";
import {
  filledText,
  flagIfSaid,
  ifText,
  isTrue,
  recordOrNull,
  recordsOf,
  type ServiceRecord,
  stringArray,
  trimmedText,
} from "@/renderer/client/serviceRecords";
import {
  type McpToolAllowlists,
  parseMcpToolAllowlists,
  pruneMcpToolAllowlists,
} from "./toolAllowlists";

/** What the editor begins with. */
export interface AgentFormInitialData {
  id: string;
  name: string;
  slug: string;
  description: string;
  purpose: string;
  welcomeMessage: string;
  avatarUrl: string | null;
  suggestedPrompts: SuggestedPrompt[];
  systemPrompt: string;
  /** Null for the organisation's default endpoint. */
  modelEndpointId: string | null;
  mcpConnectionIds: string[];
  mcpToolAllowlists: McpToolAllowlists | null;
  /** What carries out the agent's work, if it is not a model endpoint. */
  toolsConfig: unknown;
  isEnabled: boolean;
  scopedToolAccess: boolean;
  visibilityScope: string;
  subjectUserIds: string[];
  subjectAgentIds: string[];
}

/** What the editor shows of the agent beside its fields. */
export interface AgentFacts {
  runCount: number;
  scheduleCount: number;
  modelEndpointName: string | null;
  createdByLabel: string | null;
  isDefaultChatAgent: boolean;
  /** Whoever looks at it belongs to those who may use it. */
  canOperateByUsage: boolean;
}

/** Marks an organisation's own copy of a template. */
const ORG_FORK_NAME_SUFFIX = "（本组织）";

export function isEditableOrgAgent(record: ServiceRecord | null) {
  return filledText(record?.id) !== null && record?.kind !== AgentKind.OFFICIAL_TEMPLATE;
}

function officialInstanceDisplayName(name: string) {
  if (!name.endsWith(ORG_FORK_NAME_SUFFIX)) return name;
  return name.slice(0, -ORG_FORK_NAME_SUFFIX.length).trim() || name;
}

/** The suggestions that are complete. */
export function parseSuggestedPrompts(value: unknown): SuggestedPrompt[] {
  return recordsOf(value).flatMap((row) => {
    const label = trimmedText(row.label);
    const text = trimmedText(row.text);
    return label && text ? [{ label, text }] : [];
  });
}

function subjectIds(record: ServiceRecord, type: "USER" | "AGENT") {
  const rows = recordsOf(record.subjects).filter((row) => row.subjectType === type);
  return rows.flatMap((row) => filledText(row.subjectId) ?? []);
}

export function mapAgentToFormInitialData(record: ServiceRecord): AgentFormInitialData {
  // Among them may be some that others have given it and this user does not see.
  const mcpConnectionIds = stringArray(record.mcpConnectionIds);
  const allowlists = parseMcpToolAllowlists(record.mcpToolAllowlists);
  return {
    id: filledText(record.id) ?? "",
    name: officialInstanceDisplayName(filledText(record.name) ?? ""),
    slug: filledText(record.slug) ?? "",
    description: filledText(record.description) ?? "",
    purpose: filledText(record.purpose) ?? "",
    welcomeMessage: filledText(record.welcomeMessage) ?? "",
    avatarUrl: filledText(record.avatarUrl),
    suggestedPrompts: parseSuggestedPrompts(record.suggestedPrompts),
    systemPrompt: ifText(record.systemPrompt) ?? "",
    modelEndpointId: filledText(record.modelEndpointId),
    mcpConnectionIds,
    mcpToolAllowlists: pruneMcpToolAllowlists(allowlists, mcpConnectionIds),
    toolsConfig: record.toolsConfig,
    isEnabled: flagIfSaid(record.isEnabled) ?? true,
    scopedToolAccess: isTrue(record.scopedToolAccess),
    visibilityScope: filledText(record.visibilityScope) ?? "SELF",
    subjectUserIds: subjectIds(record, "USER"),
    subjectAgentIds: subjectIds(record, "AGENT"),
  };
}

function countOf(record: ServiceRecord, name: "runs" | "schedules") {
  const count = recordOrNull(record._count)?.[name];
  if (typeof count === "number") return count;
  const rows = record[name];
  return Array.isArray(rows) ? rows.length : 0;
}

function creatorOf(record: ServiceRecord) {
  const creator = recordOrNull(record.createdBy);
  const displayName = recordOrNull(creator?.profile)?.displayName;
  const names = [record.createdByLabel, displayName, creator?.name, creator?.email];
  return names.map(filledText).find(Boolean) ?? null;
}

function isDefaultChatAgentFromAgent({ isDefaultChatAgent, slug, name }: ServiceRecord) {
  // Anybody may call an agent so.
  const isCalledSo = name === "默认助手" || name === "Default assistant";
  return (
    (flagIfSaid(isDefaultChatAgent) ?? isCalledSo) ||
    Boolean(ifText(slug)?.startsWith("default-assistant-"))
  );
}

export function mapAgentFacts(record: ServiceRecord): AgentFacts {
  return {
    runCount: countOf(record, "runs"),
    scheduleCount: countOf(record, "schedules"),
    modelEndpointName: ifText(recordOrNull(record.modelEndpoint)?.name),
    createdByLabel: creatorOf(record),
    isDefaultChatAgent: isDefaultChatAgentFromAgent(record),
    canOperateByUsage:
      record.canOperateByUsage !== false &&
      recordOrNull(record.visibilityAudit)?.usableByViewer !== false,
  };
}
