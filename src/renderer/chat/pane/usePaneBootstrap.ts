import { useCallback, useEffect, useState } from "react";
import {
  type AgentBootstrap,
  getAgentBootstrap,
  listMcpConnections,
  listModelEndpoints,
  resolveBootstrapLandingAgentId,
} from "@/renderer/client/chats/agentBootstrap";
import { changeChat, readChat, sessionOf, useChat } from "@/renderer/client/chats/chatRecords";
import { publishDesktopAgentBootstrap } from "@/renderer/client/chats/chatSessionsStore";
import { createLoader } from "@/renderer/client/loading";
import { catalog } from "@/renderer/composer/composerSelections";

/** Learns who answers in a chat, and what there is to choose from. A session has its own agent. */
export async function loadAgent(chatId: string) {
  const { sessionId, chosenAgentId } = readChat(chatId);
  const about = sessionId ? { sessionId } : { agentProfileId: chosenAgentId ?? undefined };
  const [bootstrap, modelOptions, connections] = await Promise.all([
    getAgentBootstrap(about),
    listModelEndpoints(),
    listMcpConnections(),
  ]);
  catalog.set({ modelOptions, mcpConnections: connections.filter(({ enabled }) => enabled) });
  const { welcomeForAgentId, mcpConnectionIds: connectionIds } = bootstrap;
  const newChatAgentId = chosenAgentId ?? resolveBootstrapLandingAgentId(bootstrap);
  const agent = { id: sessionId ? welcomeForAgentId : newChatAgentId, connectionIds };
  // Somebody else may have been chosen meanwhile.
  changeChat(chatId, (chat) => (chat.chosenAgentId === chosenAgentId ? { agent } : {}));
  return bootstrap;
}

/** Loads that for the chat of a pane. What is there stays until the next has arrived. */
export function usePaneBootstrap(chatId: string) {
  const sessionId = useChat(chatId, sessionOf);
  const chosenAgentId = useChat(chatId, (chat) => chat.chosenAgentId);
  const [loader] = useState(() => createLoader<AgentBootstrap>());
  const load = useCallback(
    () =>
      loader.load(() =>
        loadAgent(chatId).catch((error) => {
          // The chosen agent is there no more.
          if (!chosenAgentId || error.status !== 404) throw error;
          changeChat(chatId, { chosenAgentId: null, agent: null, connectionIds: null });
          return loadAgent(chatId);
        }),
      ),
    [loader, chatId, chosenAgentId],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: both say who answers
  useEffect(() => void load(), [load, sessionId, chosenAgentId]);
  useEffect(() => loader.clear, [loader]);

  const { value: bootstrap, error } = loader.use();
  useEffect(() => publishDesktopAgentBootstrap(bootstrap ?? null), [bootstrap]);
  return { bootstrap, error, reload: load };
}
