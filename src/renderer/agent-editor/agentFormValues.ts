import { type AgentAvatarState, agentAvatarStateToPayload } from "./agentAvatar";
import { type AgentFormInitialData, parseSuggestedPrompts } from "./agentRecord";
import {
  type CursorCloudSettings,
  namedRepositories,
  startCursorCloud,
  toolsConfigOf,
} from "./cursorCloud";
import { lockProbedAllowlistsForSubmit, type McpToolAllowlists } from "./toolAllowlists";

/** What the form edits. */
export interface AgentFormValues extends AgentFormInitialData {
  avatar: AgentAvatarState;
  /** Null for an agent that works on a model endpoint. */
  cursorCloud: CursorCloudSettings | null;
  /** A new key for Cursor. The stored one never comes back. */
  cursorApiKey: string;
}

export const startValues = (stored: AgentFormInitialData): AgentFormValues => ({
  ...stored,
  avatar: { mode: "unchanged", storedAvatarUrl: stored.avatarUrl },
  cursorCloud: startCursorCloud(stored.toolsConfig),
  cursorApiKey: "",
});

const withoutOrder = (allowlists: McpToolAllowlists) =>
  Object.entries(allowlists)
    .map(([id, tools]) => [id, tools.toSorted()])
    .toSorted();

/**
 * Values with the same key are the same agent. Unfinished suggestions don't count, nor does the
 * order in which connections and tools were chosen.
 */
export const snapshotKey = ({ cursorCloud, ...values }: AgentFormValues) =>
  JSON.stringify({
    ...values,
    suggestedPrompts: parseSuggestedPrompts(values.suggestedPrompts),
    mcpConnectionIds: values.mcpConnectionIds.toSorted(),
    mcpToolAllowlists: withoutOrder(values.mcpToolAllowlists ?? {}),
    cursorCloud: cursorCloud && toolsConfigOf(cursorCloud),
    cursorApiKey: values.cursorApiKey.trim(),
  });

/** Half a suggestion is no part of the agent, but somebody has written it. */
export const hasUnfinishedPrompt = ({ suggestedPrompts }: AgentFormValues) =>
  suggestedPrompts.some(({ label, text }) => !label.trim() !== !text.trim());

/** What is missing before the agent can be saved; undefined for nothing. */
export function validationMessage(values: AgentFormValues) {
  const { name, description, systemPrompt, cursorCloud } = values;
  if (!name.trim()) return "请输入数字员工名称";
  if (!description.trim()) return "请填写简介";
  if (!systemPrompt.trim()) return "请输入系统提示词";
  if (cursorCloud && namedRepositories(cursorCloud).length === 0) {
    return "请至少填写一个 Git 仓库 URL";
  }
}

/**
 * What is sent to save the agent. The service reads a missing field apart from null. `probed` holds
 * the tools that were seen meanwhile, by connection.
 */
export function agentSavePayload(values: AgentFormValues, probed: Record<string, string[]>) {
  const { mcpConnectionIds, mcpToolAllowlists, cursorCloud } = values;
  const description = values.description.trim();
  const prompts = parseSuggestedPrompts(values.suggestedPrompts);
  return {
    name: values.name,
    slug: values.slug || undefined,
    description: description || undefined,
    purpose: values.purpose.trim() || description,
    welcomeMessage: values.welcomeMessage.trim() || null,
    suggestedPrompts: prompts.length > 0 ? prompts : null,
    systemPrompt: values.systemPrompt,
    modelEndpointId: (!cursorCloud && values.modelEndpointId) || undefined,
    mcpConnectionIds,
    mcpToolAllowlists: lockProbedAllowlistsForSubmit(mcpToolAllowlists, mcpConnectionIds, probed),
    isEnabled: values.isEnabled,
    scopedToolAccess: values.scopedToolAccess,
    visibilityScope: values.visibilityScope,
    subjectUserIds: values.subjectUserIds,
    subjectAgentIds: values.subjectAgentIds,
    ...agentAvatarStateToPayload(values.avatar),
    ...(cursorCloud && {
      toolsConfig: toolsConfigOf(cursorCloud),
      cursorApiKey: values.cursorApiKey.trim() || undefined,
    }),
  };
}

/** After a save the service has the key, and nobody else. */
export function withStoredKey(values: AgentFormValues): AgentFormValues {
  const { cursorCloud, cursorApiKey } = values;
  if (!cursorCloud || !cursorApiKey.trim()) return values;
  return { ...values, cursorApiKey: "", cursorCloud: { ...cursorCloud, hasApiKey: true } };
}
