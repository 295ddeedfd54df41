import { setTimeout as wait } from "node:timers/promises";
import { surfaceCloudApprovals } from "./cloudApprovals";
import { dispatchInvoke, runsBesideOthers } from "./dispatch";
import type { Invocation } from "./invocation";
import { isJsonObject, type JsonObject, objectOf, textOf } from "./json";
import { requireHostIdentity } from "./registration";
import { failureText } from "./secrets";
import { callService, parseReply, postToService, RETRY_MS, ServiceError } from "./service";
import { resolveWorkspace } from "./sessionSlots";
import { type ServiceScope, usableSignIn } from "./signIn";
import { buildDesktopToolsManifest } from "./toolsManifest";

/** How long the service may hold a poll open. */
const POLL_DEFAULT_WAIT_MS = 25_000;

/** This computer's presence for agents, from a sign-in to the sign-out. */
let presence: AbortController | null = null;

/** The question for work that is open, or being prepared. */
let openPoll = new AbortController();

async function pollOnce(signal: AbortSignal, mayReregister = true) {
  const identity = await requireHostIdentity();
  const { hostId, hostCredential, organizationId, apiBaseUrl } = identity;
  const toolsManifest = await buildDesktopToolsManifest();
  signal.throwIfAborted();
  const waitMs = POLL_DEFAULT_WAIT_MS;
  try {
    const reply = await callService(identity, {
      name: "poll",
      path: "/v1/desktop/executor/poll",
      body: { hostId, hostCredential, toolsManifest, orphanResults: [], waitMs },
      limitMs: waitMs + 15_000,
      signal,
    });
    const { requests, approvals } = parseReply(reply);
    return { requests, approvals, scope: { organizationId, apiBaseUrl } };
  } catch (error) {
    const isForgotten = error instanceof ServiceError && error.status === 404;
    if (!isForgotten || !mayReregister) throw error;
    console.warn("[local-executor] host missing on poll; re-registering");
    const { remoteControlEnabled } = identity;
    await requireHostIdentity({ forceReregister: true, remoteControlEnabled });
    return pollOnce(signal, false);
  }
}

/** Carries out one call and hands its result to the service. */
async function answerCall(invocation: Invocation, signedOut: AbortSignal): Promise<void> {
  const submitResult = (ok: boolean, text: string) =>
    postToService(invocation.scope, {
      name: "result",
      path: "/v1/desktop/executor/result",
      body: { requestId: invocation.requestId, ok, text },
      signal: signedOut,
    });
  const text = await dispatchInvoke(invocation, signedOut);
  try {
    await submitResult(true, text);
  } catch (error) {
    if (signedOut.aborted) return;
    const reason = failureText(error);
    console.warn("[local-executor] invoke failed", invocation.tool, reason);
    await submitResult(false, `Error: ${reason}`).catch((failure) =>
      console.warn("[local-executor] failed to report invoke error", failureText(failure)),
    );
  }
}

function readInvocation(request: JsonObject, scope: ServiceScope): Invocation {
  const sessionId = textOf(request.sessionId) || null;
  return {
    requestId: textOf(request.requestId),
    tool: textOf(request.tool),
    args: objectOf(request.args),
    sessionId,
    preApproved: request.preApproved === true,
    ...resolveWorkspace(sessionId),
    scope,
  };
}

async function answerCalls(requests: unknown, scope: ServiceScope, signedOut: AbortSignal) {
  for (const request of Array.isArray(requests) ? requests.filter(isJsonObject) : []) {
    if (signedOut.aborted) return;
    const invocation = readInvocation(request, scope);
    const answered = answerCall(invocation, signedOut);
    if (!runsBesideOthers(invocation)) await answered;
  }
}

async function keepPresence(signedOut: AbortSignal) {
  while (!signedOut.aborted) {
    openPoll = new AbortController();
    const signal = AbortSignal.any([signedOut, openPoll.signal]);
    try {
      await usableSignIn(signal);
      const { requests, approvals, scope } = await pollOnce(signal);
      signal.throwIfAborted();
      surfaceCloudApprovals(approvals);
      await answerCalls(requests, scope, signedOut);
    } catch (error) {
      const isUnauthorized = error instanceof ServiceError && error.status === 401;
      if (signal.aborted || isUnauthorized) continue;
      console.warn("[local-executor] host presence poll error", failureText(error));
      await wait(RETRY_MS, undefined, { signal }).catch(() => {});
    }
  }
}

/** Has the service know this computer as present, and does what its agents ask. */
export function ensureHostPresenceLoop(): void {
  if (presence) return;
  presence = new AbortController();
  void keepPresence(presence.signal);
}

/** What runs goes on to its end, but its result reaches nobody. */
export function stopHostPresenceLoop(): void {
  presence?.abort();
  presence = null;
}

/** Asks anew, under what has changed. Nothing of the open question's reply counts any more. */
export function giveUpOpenPoll(): void {
  openPoll.abort();
}
