import { dequal } from "dequal";
import type { Question } from "@/renderer/client/chats/chatRecords";
import { createStore, type Store } from "@/renderer/kit/store";
import type { UiMessage } from "@/renderer/messages/chatMessage";

interface ConversationState {
  /** Null for a new chat, until the service names its session. */
  sessionId: string | null;
  /** The messages of the session have never arrived yet. */
  loading: boolean;
  /** Why they have not. */
  loadError: string | null;
  /** A turn runs, here or elsewhere. */
  running: boolean;
  /** The connection to a turn is lost: nobody knows whether it still runs. */
  mayRun: boolean;
  /** What went wrong with the last turn. */
  error: string | null;
  /** The model of the coding agent that answers. */
  cliModel: string | null;
}

/**
 * One session, or a new chat, for as long as a pane shows it. Another session gets a conversation
 * of its own, so nothing that arrives late can reach the wrong one.
 */
export interface PaneConversation {
  id: string;
  kind: "cloud" | "local-cli";
  state: Store<ConversationState>;
  messages: Store<UiMessage[]>;
  open(): void;
  /** Looks at the session again at once. */
  refresh(): void;
  /** A question that is on its way to the service still gets there. */
  close(): void;
  /** Puts the question back into the composer when the service does not take it. */
  send(question: Question): void;
  stop(): void;
  /** Missing where answers cannot be made anew. */
  regenerate?(messageId: string): void;
  clearError(): void;
}

/** The state of a conversation, which tells nobody of changes that change nothing. */
export function createConversationState(sessionId: string | null) {
  const state = createStore<ConversationState>({
    sessionId,
    loading: sessionId !== null,
    loadError: null,
    running: false,
    mayRun: false,
    error: null,
    cliModel: null,
  });
  function change(news: Partial<ConversationState>) {
    state.set((before) => {
      const after = { ...before, ...news };
      return dequal(before, after) ? before : after;
    });
  }
  return { state, change };
}

/** What a conversation needs of the pane that shows it. */
export interface ConversationPane {
  chatId: string;
  /** The service has named the session of a new chat, or moved the chat to another one. */
  onSession(sessionId: string, before: string | null): void;
}
