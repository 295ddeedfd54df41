import { type ChatSessionDetail, getChatSession } from "@/renderer/client/chats/chatSessions";

const POLL_MS = 1800;

function untilVisible(signal: AbortSignal) {
  return new Promise<void>((resolve) => {
    if (!document.hidden) return resolve();
    const options = { signal, once: true };
    document.addEventListener("visibilitychange", () => resolve(), options);
  });
}

interface SessionWatch {
  sessionId(): string | null;
  onSession(detail: ChatSessionDetail): void;
  onFailure(error: unknown): void;
}

/** Tells again and again how a session stands at the service, as long as somebody can see it. */
export function createSessionWatch({ sessionId, onSession, onFailure }: SessionWatch) {
  let watching = new AbortController();
  let hasEnded = false;

  async function look(signal: AbortSignal) {
    const id = sessionId();
    if (!id) return;
    const detail = await getChatSession(id);
    if (!signal.aborted) onSession(detail);
  }

  async function start() {
    watching.abort();
    if (hasEnded || !sessionId()) return;
    watching = new AbortController();
    const { signal } = watching;
    while (!signal.aborted) {
      try {
        await look(signal);
      } catch (error) {
        if (!signal.aborted) onFailure(error);
      }
      await new Promise((resolve) => setTimeout(resolve, POLL_MS));
      await untilVisible(signal);
    }
  }

  function pause() {
    watching.abort();
  }

  function end() {
    hasEnded = true;
    watching.abort();
  }

  return { look, start, pause, end };
}
