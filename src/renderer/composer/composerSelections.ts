import type { McpConnection, ModelEndpoint } from "@/renderer/client/chats/agentBootstrap";
import { type Chat, useChat } from "@/renderer/client/chats/chatRecords";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";
import { seedDesktopMcpConnectionIds } from "./mcpPicker";

/** What there is to choose from, the same in every chat. */
interface Catalog {
  modelOptions: ModelEndpoint[];
  mcpConnections: McpConnection[];
}

export const catalog = createOwnedStore<Catalog>(() => ({ modelOptions: [], mcpConnections: [] }));

/** With what a chat is answered: the user's own choice, else what comes by itself. */
export function selectionsOf(
  chat: Pick<Chat, "agent" | "modelId" | "connectionIds">,
  { modelOptions, mcpConnections }: Catalog,
) {
  const preferred = modelOptions.find(({ isDefault }) => isDefault) ?? modelOptions[0];
  const connectionIds = chat.connectionIds ?? chat.agent?.connectionIds ?? [];
  return {
    modelId: chat.modelId ?? preferred?.id ?? null,
    connectionIds: seedDesktopMcpConnectionIds(mcpConnections, connectionIds),
  };
}

export function useSelections(chatId: string) {
  const agent = useChat(chatId, (chat) => chat.agent);
  const modelId = useChat(chatId, (chat) => chat.modelId);
  const connectionIds = useChat(chatId, (chat) => chat.connectionIds);
  const offered = catalog.use();
  return { ...offered, agent, ...selectionsOf({ agent, modelId, connectionIds }, offered) };
}
