import { forgetAnswers } from "./answerOnce";
import { type Base, bodyOf } from "./call";
import { forgetPresences } from "./computers/presence";
import { endLifetime } from "./lifetime";
import { clearRequestLog, loggedRequests } from "./requestLog";
import { addRules, clearRules, openGate, pathMatches, type Rule } from "./rules";
import { revokeTokens, signIn } from "./signIns";
import { fillStore, type Store, store } from "./store/store";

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
  release: string;
  signIn: { user: string; expiresAt?: string };
  revoke: "access" | "refresh";
}

/** `/__dev`: what tests read of the service, and change behind the client's back. */
export function serveSwitches(base: Base): void {
  base.get("/__dev", (call) => {
    const { method, path, since } = call.req.query();
    const requests = loggedRequests(
      (request) =>
        (!method || request.method === method) &&
        (!path || pathMatches(path, request.path)) &&
        request.n > Number(since ?? 0),
    );
    return call.json({ requests, results: [], now: new Date().toISOString() });
  });

  base.post("/__dev", async (call) => {
    const asked = await bodyOf<Switches>(call);
    const answer: Record<string, unknown> = {};
    if (asked.reset) resetService(asked.reset);
    if (asked.rules) addRules(asked.rules);
    for (const patch of [asked.patch ?? []].flat()) applyPatch(patch);
    if (asked.release) openGate(asked.release);
    if (asked.signIn) {
      const { user, expiresAt } = asked.signIn;
      answer.session = signIn(user, {}, expiresAt ? Date.parse(expiresAt) : undefined);
    }
    if (asked.revoke) revokeTokens(asked.revoke);
    return call.json(answer);
  });
}

function resetService(to: true | { now: string }): void {
  endLifetime();
  forgetAnswers();
  forgetPresences();
  clearRules();
  clearRequestLog();
  fillStore(to === true ? undefined : Date.parse(to.now));
}

function applyPatch({ record, id, set, remove }: Patch): void {
  const table = store[record] as Map<string, object>;
  if (remove) table.delete(id);
  else table.set(id, { id, ...table.get(id), ...set });
}
