import { dequal } from "dequal";
import { formatApiError } from "../errors";
import { createLoader } from "../loader";
import { createPassingStore } from "../session/ownedStore";
import type { AgentBootstrap } from "./agentBootstrap";
import type { ChatSessionSummary } from "./chatSessions";

/** What the session rail and the chat panes tell each other. */
interface DesktopAgentSessionsState {
  sessions: ChatSessionSummary[];
  /** Those that panes have shown, as the service told of them last: the list may not have them. */
  openedSessions: readonly ChatSessionSummary[];
  /** False until a list has arrived; an empty list means "no sessions" only after that. */
  loaded: boolean;
  error: string | null;
  /** Sessions with an answer on its way in some pane. */
  runningSessionIds: ReadonlySet<string>;
  bootstrap: AgentBootstrap | null;
  /** The list is loaded anew whenever this has grown. */
  reloadRequestId: number;
  requestReload(): void;
}

const store = createPassingStore<DesktopAgentSessionsState>(() => ({
  sessions: [],
  openedSessions: [],
  loaded: false,
  error: null,
  runningSessionIds: new Set(),
  bootstrap: null,
  reloadRequestId: 0,
  requestReload: () =>
    store.set((state) => ({ ...state, reloadRequestId: state.reloadRequestId + 1 })),
}));

export const useDesktopAgentSessions = store.use;
export const getDesktopAgentSessionsState = store.get;

/**
 * A chat as the service told of it last. It may have been bound to another computer since the list was
 * loaded.
 */
const summaryOf =
  (id: string | null) =>
  ({ sessions, openedSessions }: DesktopAgentSessionsState) => {
    const isMeant = (session: ChatSessionSummary) => session.id === id;
    const [listed, opened] = [sessions.find(isMeant), openedSessions.find(isMeant)];
    const isListOlder =
      opened && Date.parse(opened.updatedAt) > Date.parse(listed?.updatedAt ?? "");
    return isListOlder ? opened : (listed ?? opened);
  };

export const findSession = (id: string | null) => summaryOf(id)(store.get());

export const useSessionSummary = (id: string | null) => store.use(summaryOf(id));

function update<Field extends keyof DesktopAgentSessionsState>(
  field: Field,
  value: DesktopAgentSessionsState[Field],
) {
  store.set((state) => (state[field] === value ? state : { ...state, [field]: value }));
}

/** The user's chats, to be loaded and changed. Everybody reads them from the store. */
export const chatSessions = createLoader<ChatSessionSummary[]>();

chatSessions.subscribe(() => {
  const { value, error } = chatSessions.get();
  update("sessions", value ?? []);
  update("loaded", value !== undefined);
  update("error", error === undefined ? null : formatApiError(error));
});

export function publishDesktopAgentBootstrap(bootstrap: AgentBootstrap | null) {
  update("bootstrap", bootstrap);
}

export function publishOpenedSession(session: ChatSessionSummary) {
  const { openedSessions } = store.get();
  if (openedSessions.some((known) => dequal(known, session))) return;
  const others = openedSessions.filter(({ id }) => id !== session.id);
  update("openedSessions", [...others, session]);
}

export function publishDesktopAgentRunningSession(sessionId: string | null, running: boolean) {
  const { runningSessionIds } = store.get();
  if (!sessionId || runningSessionIds.has(sessionId) === running) return;
  const others = [...runningSessionIds].filter((id) => id !== sessionId);
  update("runningSessionIds", new Set(running ? [...others, sessionId] : others));
}

/** The turn of this chat goes on where no pane shows it. */
export function leaveRunningSession(sessionId: string) {
  chatSessions.put((sessions) =>
    sessions.map((each) => (each.id === sessionId ? { ...each, activeRunId: "left" } : each)),
  );
}
