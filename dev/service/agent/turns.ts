import { EventEmitter } from "node:events";
import { addMessage } from "../chatSessions";
import { eventStream } from "../eventStream";
import { atReset } from "../lifetime";
import type { ChatSession, Message } from "../store/chat";
import { newId, timeOfChange } from "../store/store";
import { applyChunk, type Chunk, closeOpenTools } from "./chunks";

/** An answer that is being written. It goes on when its readers have gone. */
export interface Turn {
  session: ChatSession;
  /** Where tools of the computer run. */
  hostId: string | null;
  /** Whether the service asks before tools change something on the computer. */
  asksFirst: boolean;
  /** Aborts when the turn has ended, in whatever way. */
  ended: AbortSignal;
  send: (chunk: Chunk) => void;
}

interface Run extends Turn {
  message: Message;
  sent: string[];
  /** Emits "line" for everything sent, and "end". */
  events: EventEmitter;
  controller: AbortController;
}

/** At most one run for each session. */
const runs = new Map<string, Run>();

export function startTurn(
  session: ChatSession,
  options: Pick<Turn, "hostId" | "asksFirst">,
  answer: (turn: Turn) => Promise<void>,
): void {
  const controller = new AbortController();
  const metadata = { runId: newId("run"), createdAt: timeOfChange() };
  const run: Run = {
    ...options,
    session,
    message: addMessage(session.id, {
      role: "assistant",
      streamStatus: "streaming",
      createdAt: metadata.createdAt,
      parts: [],
      metadata,
    }),
    sent: [],
    events: new EventEmitter().setMaxListeners(0),
    controller,
    ended: controller.signal,
    send: (chunk) => {
      if (controller.signal.aborted) return;
      applyChunk(run.message, chunk);
      write(run, JSON.stringify(chunk));
    },
  };
  runs.set(session.id, run);
  session.activeRunId = metadata.runId;
  run.ended.addEventListener(
    "abort",
    atReset(() => stopTurn(session.id)),
  );
  // Nobody has promised a client the id under which its answer is kept.
  run.send({ type: "start", messageMetadata: metadata });
  answer(run).then(
    () => endRun(run, "done", { type: "finish", finishReason: "stop" }),
    (error: Error) => {
      if (!run.ended.aborted) endRun(run, "error", { type: "error", errorText: error.message });
    },
  );
}

export function stopTurn(sessionId: string): void {
  const run = runs.get(sessionId);
  if (run) endRun(run, "stopped", { type: "abort" });
}

/**
 * The session says that the turn is over before its readers learn it: they read the session as
 * soon as the stream has ended.
 */
function endRun(run: Run, streamStatus: Message["streamStatus"], last: Chunk): void {
  if (run.ended.aborted) return;
  runs.delete(run.session.id);
  closeOpenTools(run.message);
  run.message.streamStatus = streamStatus;
  run.session.activeRunId = null;
  run.session.updatedAt = timeOfChange();
  write(run, JSON.stringify(last));
  write(run, "[DONE]");
  run.controller.abort();
  run.events.emit("end");
}

function write(run: Run, data: string): void {
  const line = `data: ${data}\n\n`;
  run.sent.push(line);
  run.events.emit("line", line);
}

/** The running turn from its first chunk, then live; nothing when no turn runs. */
export function readTurn(sessionId: string): Response | undefined {
  const run = runs.get(sessionId);
  if (!run) return;
  return eventStream(
    ({ send, end, ended }) => {
      for (const line of run.sent) send(line);
      run.events.on("line", send).once("end", end);
      ended.addEventListener("abort", () => run.events.off("line", send).off("end", end));
    },
    { "X-Vercel-AI-UI-Message-Stream": "v1", "X-Chat-Session-Id": sessionId },
  );
}
