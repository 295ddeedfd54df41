import { setTimeout as wait } from "node:timers/promises";
import { operations } from "@/bridge/contract";
import type { LocalCliEvent } from "@/bridge/localCli";
import type { Invocation } from "../calls/invocation";
import { desktop } from "../desktop";
import { objectOf, objectsOf } from "../json";
import { failureText } from "../secrets";
import { postToService } from "../service";
import { readChat } from "../serviceChats";

/** The service is told together what has come up within this time. */
const PAUSE_MS = 250;

/**
 * How much may come up meanwhile before the agent has to wait. None that works comes near it; of
 * one that has lost its way, page and service would drown.
 */
const ROOM = 64_000;

/**
 * How much of a tool's output, or of any other single text, is told: about as much as Claude Code
 * tells by itself. It stays in the chat, which the page loads again and again. Only what the agent
 * says is told whole.
 */
const LONGEST_TEXT = 30_000;

const shortenedText = (_name: string, value: unknown) =>
  typeof value === "string" && value.length > LONGEST_TEXT
    ? `${value.slice(0, LONGEST_TEXT)}…`
    : value;

function shortened(event: LocalCliEvent): LocalCliEvent {
  if (event.type === "text" || event.type === "thinking") return event;
  return JSON.parse(JSON.stringify(event, shortenedText));
}

/**
 * A piece of text joins what is there, and a status leaves nothing; anything else stays in the conversation
 * by itself.
 */
function weigh(event: LocalCliEvent): number {
  const isLight = ["text", "thinking", "status"].includes(event.type);
  return JSON.stringify(event).length + (isLight ? 200 : 2000);
}

/** How much is said in parts of an answer, in which a tool's call stands without a text. */
const extentOf = (parts: { text?: unknown }[]) =>
  parts.reduce((sum, { text }) => sum + (typeof text === "string" ? text.length : 1), 0);

/** The parts that events become in the chat. */
const partsOf = (events: LocalCliEvent[]) =>
  events.flatMap((event) => {
    if (event.type === "tool-use") return [{}];
    return "content" in event ? [{ text: event.content }] : [];
  });

/** How much of the newest answer the service has. */
async function storedExtent({ sessionId, scope }: Invocation) {
  const { messages } = await readChat(scope, sessionId ?? "");
  return extentOf(objectsOf(objectOf(messages.at(-1)?.metadata).localCliParts));
}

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
 * Tells the page at once what happens in a turn, and the service a little later. After an abort
 * only the page hears of the rest. Of the end it hears last, as the service is told of the outcome.
 */
export function startTurnReport(invocation: Invocation, signal: AbortSignal) {
  const { requestId, scope } = invocation;
  /** How much the service has been told. */
  let told = 0;
  const summary = createSummary();
  let queue: LocalCliEvent[] = [];
  let weight = 0;
  let posting: Promise<void> | null = null;
  let end = (_done: LocalCliEvent) => {};
  const ending = new Promise<LocalCliEvent>((resolve) => {
    end = resolve;
  });

  const tellPage = (event: LocalCliEvent) =>
    desktop.sendToPage(operations.localCli.onEvent, { runId: requestId, event });

  async function postLocalCliEvents() {
    while (queue.length > 0 && !signal.aborted) {
      const events = queue;
      const toldThen = told + extentOf(partsOf(events));
      queue = [];
      weight = 0;
      try {
        await postToService(scope, {
          name: "local-cli events",
          path: "/v1/desktop/executor/local-cli/events",
          body: { requestId, events },
          signal,
          isTaken: async () => toldThen > told && (await storedExtent(invocation)) === toldThen,
        });
        told = toldThen;
        if (events.at(-1)?.type !== "done") await wait(PAUSE_MS, undefined, { signal });
      } catch (error) {
        if (!signal.aborted) console.warn("[local-cli] post events failed", failureText(error));
      }
    }
    posting = null;
  }

  return {
    /** Fulfilled when there is room for the next event. */
    async tell(happened: LocalCliEvent): Promise<void> {
      const event = shortened(happened);
      summary.note(event);
      if (event.type === "done") end(event);
      else tellPage(event);
      if (signal.aborted) return;
      queue.push(event);
      weight += weigh(event);
      posting ??= postLocalCliEvents();
      if (weight > ROOM) await posting;
    },
    /** Answers the outcome once the turn is done and the service has heard everything. */
    async finish(): Promise<string> {
      const done = await ending;
      await posting;
      tellPage(done);
      return summary.read();
    },
  };
}
