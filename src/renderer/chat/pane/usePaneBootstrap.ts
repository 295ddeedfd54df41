import { useCallback, useEffect, useRef, useState } from "react";
import {
  type AgentBootstrap,
  getAgentBootstrap,
  listMcpConnections,
  listModelEndpoints,
  resolveBootstrapLandingAgentId,
} from "@/renderer/client/chats/agentBootstrap";
import { publishDesktopAgentBootstrap } from "@/renderer/client/chats/chatSessionsStore";
import { zavikConfig } from "@/renderer/client/config";
import { createLoader } from "@/renderer/client/loading";
import { callService } from "@/renderer/client/session/calls";
import {
  getPaneComposerStore,
  useAgentComposerStore,
} from "@/renderer/composer/composerSelections";
import {
  seedDesktopMcpConnectionIds,
  visibleDesktopMcpPickerConnections,
} from "@/renderer/composer/mcpPicker";

async function request(sessionId: string | null, agentProfileId: string | null) {
  const { apiBaseUrl } = zavikConfig;
  const about = {
    sessionId: sessionId ?? undefined,
    agentProfileId: agentProfileId ?? undefined,
  };
  const [bootstrap, endpoints, connections] = await callService((credentials) =>
    Promise.all([
      getAgentBootstrap(apiBaseUrl, { ...credentials, ...about }),
      listModelEndpoints(apiBaseUrl, credentials),
      listMcpConnections(apiBaseUrl, credentials),
    ]),
  );
  return { bootstrap, endpoints, connections: connections.filter(({ enabled }) => enabled) };
}

type Answer = Awaited<ReturnType<typeof request>>;

/** Fills the pane's selections; an agent's own connections are chosen when that agent comes. */
function seedSelections(paneId: string, { bootstrap, endpoints, connections }: Answer) {
  const composer = getPaneComposerStore(paneId);
  const isNewAgent = composer.mcpAgentId !== bootstrap.welcomeForAgentId;
  composer.setMcpAgentId(bootstrap.welcomeForAgentId);
  composer.setModelOptions(endpoints);
  composer.setMcpConnections(connections);
  const chosen = composer.mcpConnectionIds;
  const visible = visibleDesktopMcpPickerConnections(connections).map(({ id }) => id);
  composer.setMcpConnectionIds(
    isNewAgent || chosen.length === 0
      ? seedDesktopMcpConnectionIds(connections, bootstrap.mcpConnectionIds)
      : chosen.filter((id) => visible.includes(id)),
  );
}

/**
 * Loads who answers in a pane and what there is to choose from. The chosen agent counts for a new
 * chat; a session has its own. What is there stays until the next has arrived.
 */
export function usePaneBootstrap(paneId: string, sessionId: string | null) {
  const { agentProfileId } = useAgentComposerStore(paneId);
  const chosenAgentId = sessionId ? null : agentProfileId;
  const [loader] = useState(() =>
    createLoader<{ bootstrap: AgentBootstrap; sessionId: string | null }>(),
  );
  /** Chosen here, by an answer that is already about this agent. */
  const landingAgentId = useRef<string>(null);

  const load = useCallback(
    () =>
      loader.load(async (signal) => {
        const answer = await request(sessionId, chosenAgentId);
        const { bootstrap } = answer;
        if (signal.aborted) return { bootstrap, sessionId };
        seedSelections(paneId, answer);
        const composer = getPaneComposerStore(paneId);
        if (!sessionId && !composer.agentProfileId) {
          landingAgentId.current = resolveBootstrapLandingAgentId(bootstrap);
          composer.setAgentProfileId(landingAgentId.current);
        }
        return { bootstrap, sessionId };
      }),
    [loader, paneId, sessionId, chosenAgentId],
  );

  useEffect(() => {
    const isAnswered = chosenAgentId !== null && landingAgentId.current === chosenAgentId;
    landingAgentId.current = null;
    if (!isAnswered) void load();
  }, [load, chosenAgentId]);
  useEffect(() => loader.clear, [loader]);

  const { value, error } = loader.use();
  const bootstrap = value?.bootstrap;
  useEffect(() => publishDesktopAgentBootstrap(bootstrap ?? null), [bootstrap]);
  return {
    bootstrap,
    sessionAgentId: (value?.sessionId === sessionId && bootstrap?.session?.sessionAgentId) || null,
    error,
    reload: load,
  };
}
