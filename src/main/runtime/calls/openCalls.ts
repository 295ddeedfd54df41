import { join } from "node:path";
import { readFileIfThere, replaceOwnFile } from "../../files";
import { desktop } from "../desktop";
import { parseJsonObject } from "../json";
import { failureText } from "../secrets";
import { postResult, ServiceError } from "../service";
import { isSameScope, type ServiceScope, usableSignIn } from "../signIn";

export const OPEN_CALLS_FILENAME = "zavik.desktop.openTurns.json";

const getOpenCallsPath = () => join(desktop.userDataFolder, OPEN_CALLS_FILENAME);

/** For whom this computer has taken calls, by their ids. */
type OpenCalls = Record<string, ServiceScope>;

const readOpenCalls = () =>
  (parseJsonObject(readFileIfThere(getOpenCallsPath()) ?? "") ?? {}) as OpenCalls;

function changeOpenCalls(change: (calls: OpenCalls) => void) {
  try {
    const calls = readOpenCalls();
    change(calls);
    replaceOwnFile(getOpenCallsPath(), `${JSON.stringify(calls, null, 2)}\n`);
  } catch (error) {
    console.warn("[local-executor] open calls not stored", failureText(error));
  }
}

/**
 * Remembers a call, also beyond a crash, until the service knows that it has ended: for minutes, and
 * for half an hour after a coding agent's turn, the chat would take no other question.
 */
export const rememberCall = (requestId: string, scope: ServiceScope): void =>
  changeOpenCalls((calls) => {
    calls[requestId] = scope;
  });

export const forgetCall = (requestId: string): void =>
  changeOpenCalls((calls) => {
    delete calls[requestId];
  });

export const CUT_OFF =
  "客户端在本轮结束前已退出或登出 / The client was closed or signed out before this turn had ended";

/** The calls that this computer has taken, or is to take, for a person in an organisation. */
export const openCallsOf = (owner: ServiceScope): string[] =>
  Object.entries(readOpenCalls())
    .filter(([, scope]) => isSameScope(scope, owner))
    .map(([requestId]) => requestId);

/** Tells how a call has ended that is not carried out any more. */
export async function reportFailedCall(
  scope: ServiceScope,
  requestId: string,
  text: string,
  signal: AbortSignal,
): Promise<void> {
  await postResult(scope, { requestId, ok: false, text }, signal).catch((error) => {
    // One of which the service knows nothing any more holds up no chat, nor the next one here.
    if (!(error instanceof ServiceError) || error.status >= 500) throw error;
  });
  forgetCall(requestId);
}

/** Tells the service which calls of the person who has signed in were cut off. */
export async function reportCutOffCalls(signal: AbortSignal): Promise<void> {
  const { personId, apiBaseUrl } = await usableSignIn(signal);
  for (const [requestId, scope] of Object.entries(readOpenCalls())) {
    if (scope.personId !== personId || scope.apiBaseUrl !== apiBaseUrl) continue;
    await reportFailedCall(scope, requestId, CUT_OFF, signal);
  }
}
