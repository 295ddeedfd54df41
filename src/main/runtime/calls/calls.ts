import { createQueues } from "../../queue";
import { type JsonObject, objectOf, textOf } from "../json";
import { isAllowedForUser } from "../permissions/cloudApprovals";
import { failureText } from "../secrets";
import { postResult } from "../service";
import { resolveWorkspace, type SessionKey, untilChatIsKnown } from "../sessionSlots";
import type { ServiceScope } from "../signIn";
import { dispatchInvoke, runsAtOnce } from "./dispatch";
import { followRun } from "./followedRuns";
import type { Invocation } from "./invocation";
import { CUT_OFF, forgetCall, rememberCall, reportFailedCall } from "./openCalls";
import { turnSignal } from "./stoppedTurns";

/** The calls whose results are not at the service yet, each with its end. */
const inHand = new Map<string, Promise<void>>();

export const callsInHand = (): ReadonlySet<string> => new Set(inHand.keys());

/** All calls since the start. A service may repeat what it has no result of, but nothing runs twice. */
const taken = new Set<string>();

export const hasCome = (requestId: string): boolean => taken.has(requestId);

const quitting = new AbortController();

/** Stops all calls, and waits until the service knows. Nobody else could tell it later. */
export async function endCalls(): Promise<void> {
  quitting.abort(new Error("客户端已退出 / The client has been quit"));
  // Meanwhile one more may have come.
  while (inHand.size > 0) await Promise.all(inHand.values());
}

/** What an agent asks for may build on its last call, so a chat's calls wait for one another. */
const queueOf = createQueues<SessionKey>();

/** Carries out one call and hands its result to the service. */
async function answerCall(invocation: Invocation): Promise<void> {
  const { requestId, scope, tool, signedOut } = invocation;
  const text = await dispatchInvoke(invocation);
  try {
    if (tool === "local_cli.turn" && quitting.signal.aborted) {
      // As a result, the chat would show half a turn as done.
      return await reportFailedCall(scope, requestId, CUT_OFF, signedOut);
    }
    await postResult(scope, { requestId, ok: true, text }, signedOut);
    forgetCall(requestId);
  } catch (error) {
    if (signedOut.aborted) return;
    const reason = failureText(error);
    console.warn("[local-executor] invoke failed", tool, reason);
    await reportFailedCall(scope, requestId, `Error: ${reason}`, signedOut).catch((failure) =>
      console.warn("[local-executor] failed to report invoke error", failureText(failure)),
    );
  }
}

/** Takes a call of the service over. It is answered when its turn comes, unless the user signs out. */
export async function takeCall(
  request: JsonObject,
  scope: ServiceScope,
  signedOut: AbortSignal,
): Promise<void> {
  const requestId = textOf(request.requestId);
  const tool = textOf(request.tool);
  const sessionId = textOf(request.sessionId) || null;
  const call = { requestId, sessionId, scope };
  taken.add(requestId);
  rememberCall(requestId, scope);
  const isAnswered = new AbortController();
  const ended = AbortSignal.any([isAnswered.signal, signedOut]);
  const { over, lookAgain } = followRun(call, ended);
  const turn = turnSignal(call, signedOut);

  async function answer() {
    await untilChatIsKnown(sessionId, signedOut).catch(() => {});
    await lookAgain();
    if (signedOut.aborted) return;
    await answerCall({
      ...call,
      tool,
      args: objectOf(request.args),
      preApproved: request.preApproved === true && !isAllowedForUser(requestId),
      ...resolveWorkspace(sessionId),
      stopped: AbortSignal.any([await turn, quitting.signal, over]),
      signedOut,
    });
  }

  const answered = runsAtOnce(tool) ? answer() : queueOf(sessionId)(answer);
  inHand.set(requestId, answered);
  await answered;
  isAnswered.abort();
  inHand.delete(requestId);
}
