import { createStore } from "@/renderer/kit/store";
import { setFocusedPaneSession } from "./workspace/splitLayout";

interface DesktopAgentUi {
  /** Grows with every request for a new chat. */
  newChatRequestId: number;
  requestNewChat(): void;
}

const store = createStore<DesktopAgentUi>({
  newChatRequestId: 0,
  requestNewChat: requestDesktopNewChat,
});

export const useDesktopAgentUi = store.use;

/** Empties the focused pane, and asks it to begin anew as soon as the agent page shows. */
export function requestDesktopNewChat() {
  setFocusedPaneSession(null);
  store.set((state) => ({ ...state, newChatRequestId: state.newChatRequestId + 1 }));
}

let carriedOutId = 0;

/** True for the first caller after a request, so that no pane carries it out a second time. */
export function takeDesktopNewChatRequest() {
  const { newChatRequestId } = store.get();
  if (carriedOutId === newChatRequestId) return false;
  carriedOutId = newChatRequestId;
  return true;
}
