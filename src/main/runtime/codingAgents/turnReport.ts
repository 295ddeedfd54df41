import { operations } from "@/bridge/contract";
import type { LocalCliEvent } from "@/bridge/localCli";
import { desktop } from "../desktop";
import type { Invocation } from "../invocation";
import { failureText } from "../secrets";
import { postToService } from "../service";

/** Services take no request of any length. */
const POST_LENGTH = 250_000;

/** How much may wait for the service before the agent has to. */
const QUEUE_LENGTH = 2_000_000;

/** The outcome of a turn as the service keeps it, in one text. */
function createSummary() {
  const errors: string[] = [];
  let lastText = "";
  let status = "completed";
  return {
    note(event: LocalCliEvent) {
      if (event.type === "error" && event.content) errors.push(event.content);
      if (event.type === "text" && event.content) lastText = event.content;
      if (event.type === "done") status = event.doneStatus;
    },
    read() {
      if (errors.length > 0) return `Error: ${errors.join("; ")}`;
      return lastText || (status === "completed" ? "Completed" : `Turn ${status}`);
    },
  };
}

/**
 * Tells the page at once what happens in a turn, and the service in order, together what has come
 * up meanwhile. After an abort only the page hears of the rest.
 */
export function startTurnReport({ requestId, scope }: Invocation, signal: AbortSignal) {
  const summary = createSummary();
  let queue: { event: LocalCliEvent; length: number }[] = [];
  let queueLength = 0;
  let posting: Promise<void> | null = null;

  /** The first of what waits: as much as one request takes, but at least one event. */
  function nextEvents(): LocalCliEvent[] {
    let total = 0;
    const end = queue.findIndex(({ length }, index) => {
      total += length;
      return index > 0 && total > POST_LENGTH;
    });
    const next = end < 0 ? queue : queue.slice(0, end);
    queue = queue.slice(next.length);
    for (const { length } of next) queueLength -= length;
    return next.map(({ event }) => event);
  }

  async function postLocalCliEvents() {
    while (queue.length > 0 && !signal.aborted) {
      const events = nextEvents();
      try {
        await postToService(scope, {
          name: "local-cli events",
          path: "/v1/desktop/executor/local-cli/events",
          body: { requestId, events },
          signal,
        });
      } catch (error) {
        if (!signal.aborted) console.warn("[local-cli] post events failed", failureText(error));
      }
    }
    posting = null;
  }

  return {
    /** Fulfilled when there is room for the next event. */
    async tell(event: LocalCliEvent): Promise<void> {
      summary.note(event);
      desktop.sendToPage(operations.localCli.onEvent, { runId: requestId, event });
      if (signal.aborted) return;
      const { length } = JSON.stringify(event);
      queue.push({ event, length });
      queueLength += length;
      posting ??= postLocalCliEvents();
      if (queueLength > QUEUE_LENGTH) await posting;
    },
    /** Answers the outcome once the service has heard everything. */
    async finish(): Promise<string> {
      await posting;
      return summary.read();
    },
  };
}
