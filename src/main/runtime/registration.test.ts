import { expect, test } from "vitest";
import { startTestComputer } from "../../../dev/testing/computer";
import { setLocalExecutorAuth } from "./localExecutor";
import { createLocalExecutorPairingSession, listLocalExecutorPairings } from "./pairing";
import {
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

test("one registration serves all who need it, until the organisation changes", async () => {
  const state = publicStateOf(await ensureHostIdentity());
  expect(state).toEqual({
    hostId: expect.any(String),
    displayName: expect.any(String),
    remoteControlEnabled: true,
  });
  expect(calls()).toEqual(["POST /register 200"]);

  await setLocalExecutorAuth(null);
  expect(knownHostIdentity()).toBeNull();
  await computer.signIn();
  expect(publicStateOf(knownHostIdentity())).toEqual(state);
  expect(calls()).toHaveLength(1);

  await computer.signIn("harbor");
  expect(calls()).toHaveLength(2);
  expect(knownHostIdentity()?.hostId).not.toBe(state?.hostId);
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
