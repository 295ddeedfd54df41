import { developmentKey, sign } from "../key.mjs";
import { holdAnswers, setPace } from "./agent/voice";
import { forgetAnswers } from "./answerOnce";
import { type Base, bodyOf, refusal } from "./call";
import { forgetResults, type Invocation, invoke, postedResults } from "./computers/invocations";
import { forgetPresences } from "./computers/presence";
import { endLifetime } from "./lifetime";
import { notify } from "./notices";
import { clearRequestLog, loggedRequests } from "./requestLog";
import { addRules, clearRules, openGate, pathMatches, type Rule } from "./rules";
import { revokeTokens, signIn } from "./signIns";
import type { Notification } from "./store/inbox";
import { fillStore, newId, type Store, store } from "./store/store";
import { openVoiceDevice } from "./voiceDevice";

interface Patch {
  record: keyof Store;
  id: string;
  set?: object;
  remove?: true;
}

/** Everything a test may ask for at once, carried out in this order. */
interface Switches {
  reset: true | { now: string };
  rules: Rule[];
  patch: Patch | Patch[];
  notify: Pick<Notification, "type" | "summary"> & Partial<Notification> & { quiet?: boolean };
  invoke: Omit<Invocation, "requestId">;
  release: string;
  holdAnswers: number;
  pace: number;
  signIn: { user: string; expiresAt?: string };
  revoke: "access" | "refresh";
  voice: boolean;
}

/** `/__dev`: what tests read of the service, and change behind the client's back. */
export function serveSwitches(base: Base): void {
  base.use("/__dev", async (call, next) => {
    const challenge = call.req.header("x-dev-challenge");
    // Tells those who have the key that this is the service, before they hand it over.
    if (challenge) call.header("X-Dev-Proof", sign(`proof of ${challenge}`));
    if (call.req.header("x-dev-key") !== developmentKey()) {
      return call.json({ error: "X-Dev-Key is missing or wrong" }, 401);
    }
    await next();
  });

  base.get("/__dev", (call) => {
    const { method, path, since } = call.req.query();
    const requests = loggedRequests(
      (request) =>
        (!method || request.method === method) &&
        (!path || pathMatches(path, request.path)) &&
        request.n > Number(since ?? 0),
    );
    return call.json({ requests, results: postedResults(), now: new Date().toISOString() });
  });

  base.post("/__dev", async (call) => {
    const asked = await bodyOf<Switches>(call);
    const answer: { notification?: object; requestId?: string; session?: object } = {};
    if (asked.reset) resetService(asked.reset);
    if (asked.rules) addRules(asked.rules);
    for (const patch of [asked.patch ?? []].flat()) applyPatch(patch);
    if (asked.notify) answer.notification = notifyLinyue(asked.notify);
    if (asked.invoke) answer.requestId = invokePresentHost(asked.invoke);
    if (asked.release) openGate(asked.release);
    if (asked.holdAnswers) holdAnswers(asked.holdAnswers);
    if (asked.pace !== undefined) setPace(asked.pace);
    if (asked.signIn) {
      const { user, expiresAt } = asked.signIn;
      answer.session = signIn(user, {}, expiresAt ? Date.parse(expiresAt) : undefined);
    }
    if (asked.revoke) revokeTokens(asked.revoke);
    if (asked.voice !== undefined) await openVoiceDevice(asked.voice);
    return call.json(answer);
  });
}

function resetService(to: true | { now: string }): void {
  endLifetime();
  forgetAnswers();
  forgetPresences();
  forgetResults();
  clearRules();
  clearRequestLog();
  fillStore(to === true ? undefined : Date.parse(to.now));
}

function applyPatch({ record, id, set, remove }: Patch): void {
  const table = store[record] as Map<string, object> | undefined;
  if (!table) throw refusal(400, `There is no record named ${record}.`);
  if (remove) table.delete(id);
  else table.set(id, { id, ...table.get(id), ...set });
}

function notifyLinyue({ quiet, ...written }: Switches["notify"]): Notification {
  const defaults = { organizationId: "qingyu", userId: "linyue", href: "/feed", actorLabel: null };
  return notify({ ...defaults, ...written }, quiet);
}

/** One computer has a registration for each person and organisation; the last one seen is in use. */
function invokePresentHost(invocation: Switches["invoke"]): string {
  const hosts = [...store.host.values()];
  const [present] = hosts.sort((one, other) => (one.seenAt < other.seenAt ? 1 : -1));
  if (!present) throw refusal(400, "No computer has registered.");
  const requestId = newId("inv");
  void invoke(present.id, { ...invocation, requestId });
  return requestId;
}
