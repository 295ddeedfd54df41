import { expect, test, vi } from "vitest";
import { startTestComputer } from "../../../dev/testing/computer";
import { setLocalExecutorAuth } from "./localExecutor";
import { createLocalExecutorPairingSession, listLocalExecutorPairings } from "./pairing";
import {
  dropUnownedIdentity,
  ensureHostIdentity,
  knownHostIdentity,
  publicStateOf,
  replaceHostIdentity,
  requireHostIdentity,
} from "./registration";

const computer = await startTestComputer();
const { dev } = computer;
const HOSTS = "/v1/desktop/hosts";

const calls = () =>
  computer
    .requests(`${HOSTS}/*`)
    .map(({ method, path, status }) => `${method} ${path.slice(HOSTS.length)} ${status}`);

test("each person has one registration in each organisation", async () => {
  const state = publicStateOf(await ensureHostIdentity());
  expect(state).toEqual({
    hostId: expect.any(String),
    displayName: expect.any(String),
    remoteControlEnabled: true,
    computer: expect.any(String),
  });
  expect(calls()).toEqual(["POST /register 200"]);

  await setLocalExecutorAuth(null);
  expect(knownHostIdentity()).toBeNull();
  await computer.signIn();
  expect(publicStateOf(knownHostIdentity())).toEqual(state);
  expect(calls()).toHaveLength(1);

  const idAfter = async (organizationId: string, personId: string) => {
    await computer.signIn(organizationId, personId);
    return knownHostIdentity()?.hostId;
  };
  const inHarbor = await idAfter("harbor", "linyue");
  const ofSomebodyElse = await idAfter("qingyu", "chenmo");
  expect(new Set([state?.hostId, inHarbor, ofSomebodyElse]).size).toBe(3);
  expect(await idAfter("harbor", "linyue")).toBe(inHarbor);
  expect(await idAfter("qingyu", "linyue")).toBe(state?.hostId);
  expect(calls()).toHaveLength(3);
});

test("pairing needs remote control and a service that knows the computer", async () => {
  const before = await ensureHostIdentity({ remoteControlEnabled: false });
  expect(before?.remoteControlEnabled).toBe(false);
  const session = await createLocalExecutorPairingSession();
  expect(session).toEqual({
    qrPayload: expect.any(String),
    setupCode: expect.any(String),
    expiresAt: expect.any(String),
  });
  const id = before?.hostId;
  expect(calls().slice(-3)).toEqual([
    `PATCH /${id} 200`,
    `PATCH /${id} 200`,
    `POST /${id}/pairing-sessions 200`,
  ]);

  await dev({ rules: [{ path: `${HOSTS}/*/pairings`, status: 404 }] });
  expect(await listLocalExecutorPairings()).toEqual([]);
  const next = knownHostIdentity()?.hostId;
  expect(calls().slice(-3)).toEqual([
    `GET /${id}/pairings 404`,
    "POST /register 200",
    `GET /${next}/pairings 200`,
  ]);
  await dev({ rules: [{ path: `${HOSTS}/*/pairings`, status: 404, times: 2, body: "gone" }] });
  await expect(listLocalExecutorPairings()).rejects.toThrow("pairings list failed (404): gone");
});

test("a refusal that comes late does not replace the registration that has replaced another", async () => {
  const forgotten = await requireHostIdentity();
  const [next] = await Promise.all([
    replaceHostIdentity(forgotten),
    replaceHostIdentity(forgotten),
  ]);
  expect(next.hostId).not.toBe(forgotten.hostId);
  expect(await replaceHostIdentity(forgotten)).toEqual(next);
});

test("the registration of an earlier version goes on for whoever has stayed signed in", async () => {
  const { stored } = computer;
  const { personId, ...earlier } = await requireHostIdentity();
  const start = async (refreshToken: string, person: string) => {
    await computer.signIn("harbor");
    await setLocalExecutorAuth(null);
    stored.clear();
    stored.set("zavik.desktop.hostIdentity", JSON.stringify(earlier));
    stored.set("zavik.desktop.refreshToken", refreshToken);
    dropUnownedIdentity();
    await computer.signIn("qingyu", person);
    return knownHostIdentity()?.hostId;
  };
  expect(await start("token", personId)).toBe(earlier.hostId);
  await computer.signIn("qingyu", "chenmo");
  expect(knownHostIdentity()?.hostId).not.toBe(earlier.hostId);
  expect(await start("", "chenmo")).not.toBe(earlier.hostId);

  // Also on a full disk, from which nothing can be removed.
  vi.spyOn(computer.secureStore, "delete").mockImplementation(() => {
    throw new Error("ENOSPC");
  });
  stored.set(`zavik.desktop.hostIdentity:${personId}:qingyu`, JSON.stringify(earlier));
  await computer.signIn();
  expect(knownHostIdentity()?.hostId).toBe(earlier.hostId);
});
