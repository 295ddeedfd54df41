import { type AgentAvatarState, agentAvatarStateToPayload, startAvatarState } from "./agentAvatar";
import { type AgentFormInitialData, parseSuggestedPrompts } from "./agentRecord";
import { pruneMcpToolAllowlists } from "./toolAllowlists";

/** What the form edits. */
export interface AgentFormValues extends AgentFormInitialData {
  avatar: AgentAvatarState;
}

export const startValues = (stored: AgentFormInitialData): AgentFormValues => ({
  ...stored,
  avatar: startAvatarState(stored.avatarUrl, stored.name),
});

const sorted = (texts: string[]) => [...new Set(texts)].sort();

/** Values with the same key are the same agent: order and unfinished suggestions don't count. */
export function snapshotKey(values: AgentFormValues) {
  const { mcpToolAllowlists, mcpConnectionIds, subjectUserIds, subjectAgentIds } = values;
  const allowlists = Object.entries(mcpToolAllowlists ?? {}).map(([id, tools]) => [
    id,
    ...[...tools].sort(),
  ]);
  return JSON.stringify({
    ...values,
    suggestedPrompts: parseSuggestedPrompts(values.suggestedPrompts),
    mcpConnectionIds: sorted(mcpConnectionIds),
    mcpToolAllowlists: allowlists.sort(),
    subjectUserIds: sorted(subjectUserIds),
    subjectAgentIds: sorted(subjectAgentIds),
  });
}

/** What is missing before the agent can be saved; undefined for nothing. */
export function validationMessage({ name, description, systemPrompt }: AgentFormValues) {
  if (!name.trim()) return "请输入数字员工名称";
  if (!description.trim()) return "请填写简介";
  if (!systemPrompt.trim()) return "请输入系统提示词";
}

/** What is sent to save the agent. The service reads a missing field apart from null. */
export function agentSavePayload(values: AgentFormValues) {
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
    modelEndpointId: values.modelEndpointId ?? undefined,
    mcpConnectionIds: values.mcpConnectionIds,
    mcpToolAllowlists: pruneMcpToolAllowlists(values.mcpToolAllowlists, values.mcpConnectionIds),
    isEnabled: values.isEnabled,
    scopedToolAccess: values.scopedToolAccess,
    visibilityScope: values.visibilityScope,
    subjectUserIds: values.subjectUserIds,
    subjectAgentIds: values.subjectAgentIds,
    ...agentAvatarStateToPayload(values.avatar),
  };
}
