import {
  getAgentBootstrap,
  listMcpConnections,
  listModelEndpoints,
  resolveBootstrapLandingAgentId,
} from "@/renderer/client/chats/agentBootstrap";
import { changeChat, readChat } from "@/renderer/client/chats/chatRecords";
import { findSession } from "@/renderer/client/chats/chatSessionsStore";
import {
  keepSettings,
  settingsOf,
  syncSessionLocalToMain,
} from "@/renderer/client/chats/chatSettings";
import { workspaceRootBasename } from "@/renderer/client/chats/workspaceRoot";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { catalog, selectionsOf } from "@/renderer/composer/composerSelections";
import { desktopHostOffer, noOffer, otherHostName } from "../desktopHost";
import type { TurnSettings } from "./chatStream";

/** The service may greet for somebody else than the agent with whom it lets new chats begin. */
async function bootstrapOfNewChat(chosenAgentId: string | null) {
  const bootstrap = await getAgentBootstrap({ agentProfileId: chosenAgentId ?? undefined });
  const agentProfileId = resolveBootstrapLandingAgentId(bootstrap);
  const isGreeted = chosenAgentId || agentProfileId === bootstrap.welcomeForAgentId;
  return isGreeted ? bootstrap : getAgentBootstrap({ agentProfileId });
}

/** Learns who answers in a chat, and what there is to choose from. A session has its own agent. */
export async function loadAgent(chatId: string) {
  const { sessionId, chosenAgentId } = readChat(chatId);
  const [bootstrap, connections, [models]] = await Promise.all([
    sessionId ? getAgentBootstrap({ sessionId }) : bootstrapOfNewChat(chosenAgentId),
    listMcpConnections(),
    Promise.allSettled([listModelEndpoints()]),
  ]);
  catalog.set((before) => ({
    modelOptions: models.status === "fulfilled" ? models.value : before.modelOptions,
    mcpConnections: connections.filter(({ enabled }) => enabled),
  }));
  const { welcomeForAgentId, quickSwitchAgents, mcpConnectionIds: connectionIds } = bootstrap;
  const newChatAgentId = chosenAgentId ?? resolveBootstrapLandingAgentId(bootstrap);
  const id = sessionId ? welcomeForAgentId : newChatAgentId;
  const kind = quickSwitchAgents.find((agent) => agent.id === id)?.kind;
  const agent = id ? { id, kind, connectionIds } : null;
  // Somebody else may have been chosen meanwhile.
  changeChat(chatId, (chat) => (chat.chosenAgentId === chosenAgentId ? { agent } : {}));
  // The agent answers all the same, with the service's own model.
  if (models.status === "rejected") throw models.reason;
  return bootstrap;
}

/** What goes with a turn that a chat begins at this moment. */
export async function turnSettings(chatId: string): Promise<TurnSettings> {
  const member = memberSignal();
  // Nobody is asked with the connections of somebody else.
  if (!readChat(chatId).agent) await loadAgent(chatId);
  const offer = await desktopHostOffer();
  member.throwIfAborted();
  // A chat that has begun keeps its mode, whatever is chosen in others.
  keepSettings(chatId);
  await syncSessionLocalToMain(chatId);
  const chat = readChat(chatId);
  const { modelId, connectionIds } = selectionsOf(chat, catalog.get());
  const { workspaceRoot, permissionMode } = settingsOf(chatId);
  // The service knows whether that computer may be used from here; this one offers nothing.
  const isElsewhere = otherHostName(findSession(chat.sessionId)) !== null;
  return {
    ...(isElsewhere ? noOffer : offer),
    agentId: chat.agent?.id ?? null,
    endpointId: modelId,
    mcpConnectionIds: connectionIds,
    permissionMode,
    workspaceRootLabel: workspaceRoot && !isElsewhere ? workspaceRootBasename(workspaceRoot) : null,
  };
}
