import { useCallback, useEffect, useState } from "react";
import type { AgentBootstrap } from "@/renderer/client/chats/agentBootstrap";
import { changeChat, sessionOf, useChat } from "@/renderer/client/chats/chatRecords";
import { publishDesktopAgentBootstrap } from "@/renderer/client/chats/chatSessionsStore";
import { createLoader } from "@/renderer/client/loader";
import { loadAgent } from "../conversation/turnSettings";

/** Loads who answers in the chat of a pane. What is there stays until the next has arrived. */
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
