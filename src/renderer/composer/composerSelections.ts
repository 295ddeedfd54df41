import { createContext, useContext, useMemo } from "react";
import type { McpConnection, ModelEndpoint } from "@/renderer/client/chats/agentBootstrap";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";

/** What the user has chosen for the next turns of one pane. */
interface PaneSelections {
  selectedModelId: string | null;
  mcpConnectionIds: string[];
  /** The agent with whose own connections the choice has begun. */
  mcpAgentId: string | null;
  /** The agent that a new chat of this pane talks to. */
  agentProfileId: string | null;
}

interface ComposerState {
  /** What there is to choose from, the same in every pane. */
  catalog: { modelOptions: ModelEndpoint[]; mcpConnections: McpConnection[] };
  panes: Record<string, PaneSelections>;
}

const nothingChosen: PaneSelections = {
  selectedModelId: null,
  mcpConnectionIds: [],
  mcpAgentId: null,
  agentProfileId: null,
};

const store = createOwnedStore<ComposerState>(() => ({
  catalog: { modelOptions: [], mcpConnections: [] },
  panes: {},
}));

const selectionsOf = (paneId: string) => store.get().panes[paneId] ?? nothingChosen;

function select(paneId: string, choice: Partial<PaneSelections>) {
  const selections = { ...selectionsOf(paneId), ...choice };
  store.set((state) => ({ ...state, panes: { ...state.panes, [paneId]: selections } }));
}

function offer(choices: Partial<ComposerState["catalog"]>) {
  store.set((state) => ({ ...state, catalog: { ...state.catalog, ...choices } }));
}

function preferredModelId(options: ModelEndpoint[], current: string | null) {
  return current ?? (options.find((option) => option.isDefault) ?? options[0])?.id ?? null;
}

/**
 * A live view of one pane's selections: each reading gives the value of that moment, so the view
 * can be kept for requests that are made later.
 */
export function getPaneComposerStore(paneId: string) {
  return {
    get modelOptions() {
      return store.get().catalog.modelOptions;
    },
    get mcpConnections() {
      return store.get().catalog.mcpConnections;
    },
    get selectedModelId() {
      return selectionsOf(paneId).selectedModelId;
    },
    get mcpConnectionIds() {
      return selectionsOf(paneId).mcpConnectionIds;
    },
    get mcpAgentId() {
      return selectionsOf(paneId).mcpAgentId;
    },
    get agentProfileId() {
      return selectionsOf(paneId).agentProfileId;
    },

    setSelectedModelId: (selectedModelId: string | null) => select(paneId, { selectedModelId }),
    setMcpConnectionIds: (mcpConnectionIds: string[]) => select(paneId, { mcpConnectionIds }),
    setMcpAgentId: (mcpAgentId: string) => select(paneId, { mcpAgentId }),
    setAgentProfileId: (agentProfileId: string | null) => select(paneId, { agentProfileId }),
    toggleMcpConnection(id: string) {
      const chosen = selectionsOf(paneId).mcpConnectionIds;
      const others = chosen.filter((other) => other !== id);
      select(paneId, {
        mcpConnectionIds: others.length < chosen.length ? others : [...chosen, id],
      });
    },

    setMcpConnections: (mcpConnections: McpConnection[]) => offer({ mcpConnections }),
    /** Also chooses a model for this pane when it has none yet. */
    setModelOptions(modelOptions: ModelEndpoint[]) {
      offer({ modelOptions });
      const current = selectionsOf(paneId).selectedModelId;
      select(paneId, { selectedModelId: preferredModelId(modelOptions, current) });
    },
  };
}

const ComposerPaneIdContext = createContext<string | null>(null);

/** Tells the components of a chat pane which pane they stand in. */
export const ComposerPaneIdProvider = ComposerPaneIdContext.Provider;

/** The same view for a component, which draws again when the pane's part of it changes. */
export function useAgentComposerStore(explicitPaneId?: string) {
  const enclosingPaneId = useContext(ComposerPaneIdContext);
  const paneId = explicitPaneId ?? enclosingPaneId;
  if (!paneId) {
    throw new Error("useAgentComposerStore requires ComposerPaneIdProvider or an explicit paneId");
  }
  // These only subscribe; the view reads the values.
  store.use((state) => state.catalog);
  store.use((state) => state.panes[paneId]);
  return useMemo(() => getPaneComposerStore(paneId), [paneId]);
}

/** For a new chat that moves into another pane. */
export function copyPaneComposer(fromPaneId: string, toPaneId: string) {
  select(toPaneId, selectionsOf(fromPaneId));
}

export function clearPaneComposer(paneId: string) {
  store.set((state) => {
    if (!state.panes[paneId]) return state;
    const { [paneId]: _gone, ...panes } = state.panes;
    return { ...state, panes };
  });
}
