import { type AgentAvatarState, agentAvatarStateToPayload, startAvatarState } from "./agentAvatar";
import { type AgentFormInitialData, parseSuggestedPrompts } from "./agentRecord";
import {
  type CursorCloudSettings,
  namedRepositories,
  startCursorCloud,
  toolsConfigOf,
} from "./cursorCloud";
import { lockProbedAllowlistsForSubmit } from "./toolAllowlists";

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
  avatar: startAvatarState(stored.avatarUrl, stored.name),
  cursorCloud: startCursorCloud(stored.toolsConfig),
  cursorApiKey: "",
});

const sorted = (texts: string[]) => [...new Set(texts)].sort();

/** Values with the same key are the same agent: order and unfinished suggestions don't count. */
export function snapshotKey(values: AgentFormValues) {
  const { mcpToolAllowlists, mcpConnectionIds, subjectUserIds, subjectAgentIds } = values;
  const { cursorCloud, cursorApiKey } = values;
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
    cursorCloud: cursorCloud && toolsConfigOf(cursorCloud),
    cursorApiKey: cursorApiKey.trim(),
  });
}

/** Half a suggestion is no part of the agent, but somebody has written it. */
export const hasUnfinishedPrompt = ({ suggestedPrompts }: AgentFormValues) =>
  suggestedPrompts.some(({ label, text }) => !label.trim() !== !text.trim());

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/**
 * What somebody has changed in the form, on top of the agent as it is `now`: what others have given
 * it or taken from it meanwhile stays so. `known` holds the agent as the form has known it before.
 */
export function withOwnChanges(
  now: AgentFormValues,
  typed: AgentFormValues,
  known: AgentFormValues[],
): AgentFormValues {
  const isOwn = (read: (values: AgentFormValues) => unknown) =>
    known.some((before) => !isSame(read(before), read(typed)));
  const names = Object.keys(typed) as (keyof AgentFormValues)[];
  const own = names.filter((name) => isOwn((values) => values[name]));
  const isOwnChoice = (id: string) => isOwn((values) => values.mcpConnectionIds.includes(id));
  const mcpConnectionIds = [
    ...now.mcpConnectionIds.filter((id) => !isOwnChoice(id)),
    ...typed.mcpConnectionIds.filter(isOwnChoice),
  ];
  const allowlists = mcpConnectionIds.flatMap((id) => {
    const isOwnList = isOwn((values) => values.mcpToolAllowlists?.[id]);
    const tools = (isOwnList ? typed : now).mcpToolAllowlists?.[id];
    return tools ? [[id, tools]] : [];
  });
  return {
    ...now,
    ...Object.fromEntries(own.map((name) => [name, typed[name]])),
    ...(hasUnfinishedPrompt(typed) && { suggestedPrompts: typed.suggestedPrompts }),
    mcpConnectionIds,
    mcpToolAllowlists: allowlists.length > 0 ? Object.fromEntries(allowlists) : null,
  };
}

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
