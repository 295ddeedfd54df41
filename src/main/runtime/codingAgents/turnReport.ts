import { operations } from "@/bridge/contract";
import type { LocalCliEvent } from "@/bridge/localCli";
import { desktop } from "../desktop";
import type { Invocation } from "../invocation";
import { failureText } from "../secrets";
import { postToService } from "../service";

/** The text that the service keeps as the outcome of a turn. */
function summarizeCliEvents(events: LocalCliEvent[]): string {
  const errors = events.flatMap((event) => (event.type === "error" ? event.content || [] : []));
  if (errors.length > 0) return `Error: ${errors.join("; ")}`;
  const texts = events.flatMap((event) => (event.type === "text" ? event.content || [] : []));
  const status = events.find((event) => event.type === "done")?.doneStatus ?? "completed";
  return texts.at(-1) ?? (status === "completed" ? "Completed" : `Turn ${status}`);
}

/**
 * Tells the page at once what happens in a turn, and the service one event after another. After an
 * abort only the page hears of the rest.
 */
export function startTurnReport({ requestId, scope }: Invocation, signal: AbortSignal) {
  const events: LocalCliEvent[] = [];
  let posts = Promise.resolve();

  async function postLocalCliEvent(event: LocalCliEvent) {
    if (signal.aborted) return;
    try {
      await postToService(scope, {
        name: "local-cli events",
        path: "/v1/desktop/executor/local-cli/events",
        body: { requestId, events: [event] },
        signal,
      });
    } catch (error) {
      if (!signal.aborted) console.warn("[local-cli] post events failed", failureText(error));
    }
  }

  return {
    tell(event: LocalCliEvent): void {
      events.push(event);
      desktop.sendToPage(operations.localCli.onEvent, { runId: requestId, event });
      posts = posts.then(() => postLocalCliEvent(event));
    },
    /** Answers the outcome once the service has heard everything. */
    async finish(): Promise<string> {
      await posts;
      return summarizeCliEvents(events);
    },
  };
}
