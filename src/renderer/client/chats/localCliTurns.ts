import { api } from "../requests";
import { servicePath } from "../servicePaths";
import { sessionIn } from "./chatSessions";

// Turns of a chat whose agent is a coding agent on the user's computer.

/** With these words the service refuses a turn, whatever way they come. */
const LOCAL_CLI_HOST_OFFLINE_DETAIL =
  "请打开并保持 Desktop 在线 / Please open Desktop and keep it online";
const LOCAL_CLI_CONCURRENT_TURN_DETAIL =
  "该会话已有进行中的 local_cli turn / local_cli turn already in progress";

/** So it refuses such a chat to its own agents. */
export const LOCAL_CLI_CLOUD_RUNTIME_REJECTED_DETAIL =
  "local_cli 会话请走本机 CLI 通道，不能使用云端 Agent Runtime / local_cli sessions must use the local CLI channel, not the cloud Agent Runtime";

interface LocalCliTurn {
  runId: string;
  /** Under this id the host reports the turn's events. */
  requestId: string;
  /** The id that the answer will have. */
  messageId?: string;
}

interface LocalCliTurnError {
  kind: "host_offline" | "concurrent" | "unknown";
  status?: number;
  detail?: string;
}

/** Begins such a chat, as `createChatSession` does with an agent that stands for the coding agent. */
export async function createLocalCliSession(given: object) {
  return sessionIn(await api.post("/v1/local-cli/sessions", given));
}

export function postLocalCliTurn(sessionId: string, turn: { prompt: string }) {
  const path = servicePath`/v1/local-cli/sessions/${sessionId}/turns`;
  return api.post<LocalCliTurn>(path, turn);
}

export async function abortLocalCliTurn(sessionId: string) {
  const path = servicePath`/v1/local-cli/sessions/${sessionId}/abort`;
  await api.post(path, {});
}

function kindOf(status: number): LocalCliTurnError["kind"] {
  if (status === 503) return "host_offline";
  return status === 409 ? "concurrent" : "unknown";
}

/** Tells why a turn was refused, from a failure such as "HTTP 409: …". */
export function parseLocalCliTurnError(error: unknown): LocalCliTurnError {
  const message = error instanceof Error ? error.message : String(error);
  const [, code, text = ""] = /(\d{3}):(.*)/s.exec(message) ?? [];
  if (code) {
    const status = Number(code);
    return { kind: kindOf(status), status, detail: text.trim() || undefined };
  }
  if (message.includes(LOCAL_CLI_HOST_OFFLINE_DETAIL)) {
    return { kind: "host_offline", detail: message };
  }
  if (message.includes(LOCAL_CLI_CONCURRENT_TURN_DETAIL)) {
    return { kind: "concurrent", detail: message };
  }
  return { kind: "unknown", detail: message };
}
