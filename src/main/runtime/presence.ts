import { setTimeout as wait } from "node:timers/promises";
import { untilReply } from "../network/netFetch";
import { hasCome, takeCall } from "./calls/calls";
import { searchLostCalls } from "./calls/lostCalls";
import { reportCutOffCalls } from "./calls/openCalls";
import { objectsOf, textOf } from "./json";
import { surfaceCloudApprovals } from "./permissions/cloudApprovals";
import { replaceHostIdentity, requireHostIdentity } from "./registration";
import { failureText } from "./secrets";
import {
  callService,
  noticeService,
  parseReply,
  RETRY_MS,
  ServiceError,
  UnansweredError,
} from "./service";
import { usableSignIn } from "./signIn";
import { buildDesktopToolsManifest } from "./toolsManifest";

/** How long the service may hold a poll open. */
const POLL_DEFAULT_WAIT_MS = 25_000;

/** A laptop may be without a network for hours. */
const OFFLINE_MS = 30_000;

/** This computer's presence for agents, from a sign-in to the sign-out. */
let presence: AbortController | null = null;

/** The question for work that is open, or being prepared. */
let openPoll = new AbortController();

async function pollOnce(signal: AbortSignal, mayReregister = true) {
  const identity = await requireHostIdentity();
  const { hostId, hostCredential, personId, organizationId, apiBaseUrl } = identity;
  const toolsManifest = buildDesktopToolsManifest();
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
    const scope = { personId, organizationId, apiBaseUrl };
    return { requests: objectsOf(requests), approvals: objectsOf(approvals), scope };
  } catch (error) {
    const isForgotten = error instanceof ServiceError && error.status === 404;
    if (!isForgotten || !mayReregister) throw error;
    console.warn("[local-executor] host missing on poll; re-registering");
    await replaceHostIdentity(identity);
    return pollOnce(signal, false);
  }
}

async function keepPresence(signedOut: AbortSignal) {
  await reportCutOffCalls(signedOut).catch((error) => {
    if (!signedOut.aborted)
      console.warn("[local-executor] cut-off calls not reported", failureText(error));
  });
  let known = "";
  while (!signedOut.aborted) {
    openPoll = new AbortController();
    const signal = AbortSignal.any([signedOut, openPoll.signal]);
    let asked = 0;
    try {
      await usableSignIn(signal);
      asked = performance.now();
      const { requests, approvals, scope } = await pollOnce(signal);
      signal.throwIfAborted();
      noticeService(true);
      surfaceCloudApprovals(approvals);
      const news = requests.filter(({ requestId }) => !hasCome(textOf(requestId)));
      for (const request of news) void takeCall(request, scope, signedOut);
      // A service may not wait until there is something new to tell.
      const open = approvals.map(({ id }) => textOf(id)).join();
      const isNew = news.length > 0 || open !== known;
      known = open;
      const early = asked + RETRY_MS - performance.now();
      if (!isNew && early > 0) await wait(early, undefined, { signal });
    } catch (error) {
      const isUnauthorized = error instanceof ServiceError && error.status === 401;
      if (signal.aborted || isUnauthorized) continue;
      console.warn("[local-executor] host presence poll error", failureText(error));
      noticeService(false);
      // One that has broken off only after a while had reached the service.
      const isOffline = error instanceof UnansweredError && performance.now() - asked < RETRY_MS;
      await wait(RETRY_MS, undefined, { signal }).catch(() => {});
      if (isOffline) await untilReply(OFFLINE_MS, signal).catch(() => {});
      searchLostCalls(signedOut);
    }
  }
}

/** Has the service know this computer as present, and always asks what its agents want done. */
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
