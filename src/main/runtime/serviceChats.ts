import { isJsonObject, objectsOf, textOf } from "./json";
import type { HostIdentity } from "./registration";
import { callService, parseReply } from "./service";
import type { ServiceScope } from "./signIn";

const SESSIONS = "/v1/chat/sessions";

/** A connection from before a sleep may be dead without a word. Another try gets a new one. */
const SILENCE_LIMIT_MS = 10_000;

const read = async (scope: ServiceScope, path: string, signal?: AbortSignal) =>
  parseReply(
    await callService(scope, {
      name: "chat",
      method: "GET",
      path,
      limitMs: SILENCE_LIMIT_MS,
      signal,
    }),
  );

/** The messages of a chat, and the run that works there. Not every service names one. */
export async function readChat(scope: ServiceScope, sessionId: string, signal?: AbortSignal) {
  const path = `${SESSIONS}/${encodeURIComponent(sessionId)}`;
  const { session, messages } = await read(scope, path, signal);
  if (!isJsonObject(session)) throw new Error("The service's reply holds no chat");
  return { run: textOf(session.activeRunId), messages: objectsOf(messages) };
}

/** The calls of this computer's tools for which its chats wait. */
export async function awaitedCalls(identity: HostIdentity, signal: AbortSignal): Promise<string[]> {
  const { sessions } = await read(identity, SESSIONS, signal);
  const working = objectsOf(sessions).filter(
    ({ activeRunId, boundHostId }) => activeRunId && boundHostId === identity.hostId,
  );
  const chats = await Promise.all(working.map(({ id }) => readChat(identity, textOf(id), signal)));
  return chats
    .flatMap(({ messages }) => objectsOf(messages.at(-1)?.parts))
    .filter(({ toolName }) => textOf(toolName).startsWith("desktop_"))
    .filter(({ state }) => !textOf(state).startsWith("output-"))
    .map(({ toolCallId }) => textOf(toolCallId));
}
