import { createStore } from "@/renderer/kit/store";
import type { AgentBootstrap } from "./agentBootstrap";
import type { ChatSessionSummary } from "./chatSessions";

/** What the session rail and the chat panes tell each other. */
interface DesktopAgentSessionsState {
  sessions: ChatSessionSummary[];
  /** False until a list has arrived; an empty list means "no sessions" only after that. */
  loaded: boolean;
  error: string | null;
  /** The focused pane's session. */
  activeSessionId: string | null;
  /** Sessions with an answer on its way in some pane. */
  runningSessionIds: ReadonlySet<string>;
  bootstrap: AgentBootstrap | null;
  /** The list is loaded anew whenever this has grown. */
  reloadRequestId: number;
  requestReload(): void;
}

const nothing = {
  sessions: [],
  loaded: false,
  error: null,
  activeSessionId: null,
  runningSessionIds: new Set<string>(),
  bootstrap: null,
};

const store = createStore<DesktopAgentSessionsState>({
  ...nothing,
  reloadRequestId: 0,
  requestReload: () =>
    store.set((state) => ({ ...state, reloadRequestId: state.reloadRequestId + 1 })),
});

export const useDesktopAgentSessions = store.use;
export const getDesktopAgentSessionsState = store.get;

function update<Field extends keyof DesktopAgentSessionsState>(
  field: Field,
  value: DesktopAgentSessionsState[Field],
) {
  store.set((state) => (state[field] === value ? state : { ...state, [field]: value }));
}

export function publishDesktopAgentSessions(
  sessions: ChatSessionSummary[],
  activeSessionId: string | null,
) {
  store.set((state) => ({ ...state, sessions, activeSessionId, loaded: true, error: null }));
}

export function publishDesktopAgentSessionsError(error: string | null) {
  update("error", error);
}

export function publishDesktopAgentActiveSession(sessionId: string | null) {
  update("activeSessionId", sessionId);
}

export function publishDesktopAgentBootstrap(bootstrap: AgentBootstrap | null) {
  update("bootstrap", bootstrap);
}

export function publishDesktopAgentRunningSession(sessionId: string | null, running: boolean) {
  const { runningSessionIds } = store.get();
  if (!sessionId || runningSessionIds.has(sessionId) === running) return;
  const others = [...runningSessionIds].filter((id) => id !== sessionId);
  update("runningSessionIds", new Set(running ? [...others, sessionId] : others));
}

/** For a sign-out and a switch to another organisation. */
export function clearDesktopAgentSessions() {
  store.set((state) => ({ ...state, ...nothing }));
}
