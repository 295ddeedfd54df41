/*
 * Lets a computer register, fetch work and return results, and lets people decide the approvals
 * and pairings that concern it. Registration hands out a host id and a credential; a poll must
 * bring both, and a pairing decision carries the credential in a header. Work leaves through poll,
 * and its outcome comes back through takeResult under the request id. Hosts and pairings are
 * records in the shared store, and the handlers change them in place.
 */
import { HTTPException } from "hono/http-exception";
import { type Base, bodyOf, type Call, recordOf, refusal } from "../call";
import { decideApproval, openApprovals } from "../computers/approvals";
import { takeResult } from "../computers/invocations";
import { poll } from "../computers/poll";
import type { Host, Pairing } from "../store/computers";
import { newId, select, store, timeOfChange } from "../store/store";

const TEN_MINUTES = 600_000;

/** The calls with which a person's computer offers itself to agents. */
export function serveHosts(runtime: Base): void {
  runtime.post("/v1/desktop/hosts/register", async (call) => {
    const asked = await bodyOf<Host>(call);
    if (!asked.displayName || !asked.platform) throw refusal(400, "缺少电脑的名称或系统");
    // Every registration makes a new record with a new id and credential, even when the same
    // computer has registered before.
    const host: Host = {
      id: newId("host"),
      organizationId: call.get("organization").id,
      userId: call.get("user").id,
      hostCredential: newId("hc"),
      displayName: asked.displayName,
      platform: asked.platform,
      appVersion: asked.appVersion ?? "",
      capabilities: asked.capabilities ?? {},
      toolsManifest: asked.toolsManifest ?? {},
      remoteControlEnabled: asked.remoteControlEnabled ?? false,
      seenAt: timeOfChange(),
    };
    store.host.set(host.id, host);
    return call.json({ hostId: host.id, hostCredential: host.hostCredential });
  });

  runtime.patch("/v1/desktop/hosts/:hostId", async (call) => {
    const host = hostOf(call);
    const { remoteControlEnabled } = await bodyOf<Host>(call);
    // An absent field keeps the present setting, while an explicit false still turns remote
    // control off.
    host.remoteControlEnabled = remoteControlEnabled ?? host.remoteControlEnabled;
    return call.json({});
  });

  runtime.post("/v1/desktop/executor/poll", async (call) => {
    const {
      hostId,
      hostCredential,
      toolsManifest,
      waitMs = 25_000,
    } = await bodyOf<{
      hostId: string;
      hostCredential: string;
      toolsManifest: object;
      waitMs: number;
    }>(call);
    const host = recordOf(call, store.host, hostId);
    // A wrong credential gets a 404, worded as if the computer were not registered.
    if (host.hostCredential !== hostCredential) throw refusal(404, "电脑没有登记");
    host.toolsManifest = toolsManifest ?? host.toolsManifest;
    // The time is stamped before the wait begins, not when the poll returns, which may be 25
    // seconds later by default.
    host.seenAt = timeOfChange();
    return call.json(await poll(host.id, waitMs, call.req.raw.signal));
  });

  runtime.post("/v1/desktop/executor/result", async (call) => {
    // A result without these fields counts as a failed call with empty text.
    const {
      requestId = "",
      ok = false,
      text = "",
    } = await bodyOf<{
      requestId: string;
      ok: boolean;
      text: string;
    }>(call);
    takeResult(requestId, { ok, text });
    return call.json({});
  });

  runtime.get("/v1/desktop/approvals", (call) => {
    const host = recordOf(call, store.host, call.req.query("hostId"));
    return call.json({ approvals: openApprovals(host.id) });
  });

  runtime.post("/v1/desktop/approvals/:id/decide", async (call) => {
    const approval = store.approval.get(call.req.param("id"));
    const host = store.host.get(approval?.hostId ?? "");
    // An approval reaches its organisation through its host, so an unknown approval, a vanished
    // host and a host of another organisation all end in the same 404.
    if (!approval || host?.organizationId !== call.get("organization").id)
      throw new HTTPException(404, { res: new Response("审批不存在", { status: 404 }) });
    if (approval.status !== "pending") throw refusal(409, "已经处理过了");
    const { decision } = await bodyOf<{ decision: "approve" | "reject" }>(call);
    // Anything but "approve", even a missing decision, counts as a rejection.
    decideApproval(approval, decision === "approve");
    return call.json({});
  });

  servePairings(runtime);
}

/**
 * A pairing session starts out pending, and approve or reject sets its status on the same record
 * that the list returns. Deleting takes the record out of the store.
 */
function servePairings(runtime: Base): void {
  runtime.post("/v1/desktop/hosts/:hostId/pairing-sessions", (call) => {
    const host = hostOf(call);
    // The setup code has six digits: a random value of 0 gives 100000 and one just below 1 gives
    // 999999, so no code begins with a zero.
    const pairing: Pairing = {
      id: newId("pair"),
      hostId: host.id,
      setupCode: String(Math.floor(100_000 + Math.random() * 900_000)),
      expiresAt: new Date(Date.now() + TEN_MINUTES).toISOString(),
      status: "pending",
    };
    store.pairing.set(pairing.id, pairing);
    const { setupCode, expiresAt } = pairing;
    const qrPayload = `zavikfeed://pair?host=${host.id}&code=${setupCode}`;
    return call.json({ qrPayload, setupCode, expiresAt });
  });

  const pairings = "/v1/desktop/hosts/:hostId/pairings";

  runtime.get(pairings, (call) => {
    const host = hostOf(call);
    return call.json({ pairings: select(store.pairing, ({ hostId }) => hostId === host.id) });
  });

  // Each pair holds the word in the path and the status it leaves behind: a call to approve stores
  // "approved".
  for (const [action, status] of [
    ["approve", "approved"],
    ["reject", "rejected"],
  ] as const) {
    runtime.post(`${pairings}/:id/${action}`, (call) => {
      const { hostCredential } = hostOf(call);
      if (call.req.header("hostCredential") !== hostCredential)
        throw refusal(403, "电脑的凭证不对");
      pairingOf(call).status = status;
      return call.json({});
    });
  }

  runtime.delete(`${pairings}/:id`, (call) => {
    store.pairing.delete(pairingOf(call).id);
    return call.json({});
  });
}

function hostOf(call: Call): Host {
  return recordOf(call, store.host, call.req.param("hostId"));
}

/**
 * Finds the pairing by the id in the path and requires that it belong to the host in the same
 * path. A pairing of another host and an unknown id get the same 404, since undefined never equals
 * the host's id.
 */
function pairingOf(call: Call): Pairing {
  const pairing = store.pairing.get(call.req.param("id") ?? "");
  if (pairing?.hostId !== hostOf(call).id) throw refusal(404, "配对不存在");
  return pairing;
}
