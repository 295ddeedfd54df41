// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { IDBFactory } from "fake-indexeddb";
import { beforeEach, expect, test, vi } from "vitest";
import { noticeReply } from "@/renderer/client/connection";
import { formatApiError } from "@/renderer/client/errors";
import { switchDesktopOrganization } from "@/renderer/client/session/organizations";
import { signOut } from "@/renderer/client/session/signIn";
import { toasts } from "@/renderer/kit/toast";
import { installTestHost } from "../../../dev/testing/host";
import { installTestMicrophone } from "../../../dev/testing/microphone";
import { DesktopMeetingRecordingService } from "./meetingRecorder";
import { getLocalChunks, getLocalMeta } from "./recordingStore";

// The service and the local store are real; only the sound is made up.

const host = installTestHost();
const leaveRoom = vi.fn(async () => {});
const showOsNotification = vi.fn(async () => {});
const keepAwake = vi.fn();
Object.assign(host.api, {
  keepAwake,
  showOsNotification,
  meetingRecording: { onAppQuit: () => {}, takeRoom: async () => {}, leaveRoom },
});

const microphone = installTestMicrophone();
const uploads = vi.fn(async (_part: number) => 200);

beforeEach(async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  vi.stubGlobal("indexedDB", new IDBFactory());
  // The page sends the parts past its host.
  vi.stubGlobal("fetch", async (url: string, init: { body: Blob }) => {
    const { pathname } = new URL(url);
    const status = await uploads(Number(pathname.split("/")[3]));
    if (status !== 200) return new Response(null, { status });
    const bodyBase64 = Buffer.from(await init.body.arrayBuffer()).toString("base64");
    return host.api.netFetch({
      url: `http://localhost:12001${pathname}`,
      method: "PUT",
      bodyBase64,
    });
  });
  uploads.mockReset().mockResolvedValue(200);
  showOsNotification.mockClear();
  keepAwake.mockClear();
  toasts.set([]);
  await host.dev({ reset: true });
  await host.signIn("linyue");
});

const completed = async () =>
  (await host.requests("/v1/meeting-recordings/*/complete-upload"))
    .filter(({ status }) => status === 200)
    .map(({ body }) => (body as { partNumbers: number[] }).partNumbers);

const confirmed = async () =>
  (await host.requests("/v1/meeting-recordings/*/parts/*/complete"))
    .filter(({ status }) => status === 200)
    .map(({ path }) => Number(path.split("/")[5]));

/** Lets seconds pass, with all that happens in them. */
async function pass(seconds: number) {
  for (let second = 0; second < seconds; second++) {
    await vi.advanceTimersByTimeAsync(1000);
    await new Promise((resolve) => setImmediate(resolve));
  }
}

/** The sound of the latest part, as far as it is stored. A whole one has ten slices. */
async function latestStored(recorder: DesktopMeetingRecordingService) {
  const parts = await getLocalChunks(recorder.getSnapshot().id ?? "");
  return parts.at(-1)?.blob.text();
}

/** Its process ends: nothing that it had in mind happens any more. */
async function kill(recorder: DesktopMeetingRecordingService) {
  await expect.poll(() => recorder.getSnapshot().isUploading).toBe(false);
  vi.clearAllTimers();
}

test("what the storage has not taken follows while the meeting goes on", async () => {
  const recorder = new DesktopMeetingRecordingService("linyue");
  await recorder.start("chat-1");
  uploads.mockResolvedValue(503);
  for (const slice of ["one", "", "two", "three"]) microphone.hear(slice);
  const waiting = { status: "recording", pendingParts: 3, isUploading: false };
  await expect.poll(() => recorder.getSnapshot()).toMatchObject(waiting);
  expect(keepAwake.mock.calls).toEqual([[true]]);

  uploads.mockResolvedValue(200);
  microphone.hear("four");
  await expect.poll(confirmed).toEqual([1, 2, 3, 4]);
  expect(await completed()).toEqual([]);
  await recorder.stop();
  expect(await confirmed()).toEqual([1, 2, 3, 4, 5]);
  expect(await completed()).toEqual([[1, 2, 3, 4, 5]]);
  expect(recorder.getSnapshot()).toMatchObject({ status: "idle", uploadedParts: 5 });
  expect(keepAwake).toHaveBeenLastCalledWith(false);
  expect(await getLocalMeta("linyue")).toEqual([]);
});

test("a meeting is recorded while the one before it still goes up", async () => {
  let arrive = (_status: number) => {};
  uploads.mockReturnValue(new Promise((resolve) => (arrive = resolve)));
  const recorder = new DesktopMeetingRecordingService("linyue");
  await recorder.start(null);
  microphone.hear("one");
  const firstEnded = recorder.stop();
  await expect.poll(() => recorder.getSnapshot()).toMatchObject({ recoverableCount: 1 });
  await recorder.start(null);
  const both = { status: "recording", recoverableCount: 1, isUploading: true };
  expect(recorder.getSnapshot()).toMatchObject(both);
  for (const part of ["two", "three"]) microphone.hear(part);

  uploads.mockResolvedValue(200);
  arrive(200);
  await firstEnded;
  expect(await completed()).toEqual([[1, 2]]);
  await expect.poll(confirmed).toEqual([1, 2, 1, 2]);
  expect(keepAwake).toHaveBeenLastCalledWith(true);
  await recorder.stop();
  expect(await completed()).toEqual([
    [1, 2],
    [1, 2, 3],
  ]);
});

test("a meeting that the service refuses waits for a better moment, and keeps no other from it", async () => {
  const recorder = new DesktopMeetingRecordingService("linyue");
  uploads.mockResolvedValue(403);
  await recorder.start(null);
  await recorder.stop();
  expect(recorder.getSnapshot()).toMatchObject({ status: "idle", recoverableCount: 1 });
  expect(await recorder.resumePending()).toMatchObject({
    message:
      "Meeting recording upload failed (403); Meeting recording fallback upload failed (403)",
  });

  uploads.mockResolvedValueOnce(403).mockResolvedValueOnce(403).mockResolvedValue(200);
  await recorder.start(null);
  await recorder.stop();
  expect(await completed()).toEqual([[1]]);
  expect(recorder.getSnapshot()).toMatchObject({ recoverableCount: 1 });
  await kill(recorder);

  const later = new DesktopMeetingRecordingService("linyue");
  await expect.poll(completed).toEqual([[1], [1]]);
  await expect.poll(() => later.getSnapshot().recoverableCount).toBe(0);
  expect(showOsNotification).not.toHaveBeenCalled();
});

test("what a sign-out has ended waits for its person, wherever they work then", async () => {
  const recorder = new DesktopMeetingRecordingService("linyue");
  await recorder.start(null);
  await signOut();
  expect(microphone.isOpen()).toBe(false);
  await expect.poll(() => showOsNotification.mock.calls).toHaveLength(1);
  expect(toasts.get()).toHaveLength(1);
  await host.signIn("chenmo");
  expect(toasts.get()).toEqual([]);
  await recorder.resumePending();
  expect(uploads).not.toHaveBeenCalled();

  const cut = new TypeError("Failed to fetch");
  uploads.mockRejectedValueOnce(cut).mockRejectedValueOnce(cut);
  await host.signIn("linyue");
  await expect.poll(() => uploads.mock.calls).toHaveLength(2);
  await switchDesktopOrganization("harbor");
  await expect.poll(completed).toEqual([[1]]);
});

test("a sign-out closes the microphone also while the recording is still being created", async () => {
  await host.dev({ rules: [{ path: "/v1/meeting-recordings", hold: "creation" }] });
  const recorder = new DesktopMeetingRecordingService("linyue");
  const started = recorder.start(null);
  await expect.poll(() => microphone.isOpen()).toBe(true);
  await signOut();
  expect(microphone.isOpen()).toBe(false);
  await host.dev({ release: "creation" });
  await started;
  expect([microphone.isOpen(), recorder.getSnapshot().status]).toEqual([false, "idle"]);
});

test("what a killed client has left goes up later, past a recording that is refused", async () => {
  uploads.mockResolvedValue(500);
  for (let recording = 1; recording <= 2; recording++) {
    const killed = new DesktopMeetingRecordingService("linyue");
    await killed.start(null);
    for (let part = 1; part <= 11; part++) microphone.hear(`slice ${part}`);
    await expect.poll(() => latestStored(killed)).toBe("slice 11".repeat(10));
    await kill(killed);
  }
  const [refused, other] = await getLocalMeta("linyue");
  await host.dev({ patch: { record: "recording", id: refused?.id, remove: true } });
  uploads.mockResolvedValue(200);

  const recorder = new DesktopMeetingRecordingService("linyue");
  await expect.poll(completed).toEqual([[1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11]]);
  await expect.poll(() => recorder.getSnapshot().recoverableCount).toBe(1);
  expect((await getLocalMeta("linyue")).map(({ id }) => id)).toEqual([refused?.id]);
  expect(await getLocalChunks(other?.id ?? "")).toEqual([]);
});

test("a meeting goes on with another microphone, and ends when there is none", async () => {
  const recorder = new DesktopMeetingRecordingService("linyue");
  await recorder.start(null);
  microphone.pullOut(true);
  await expect.poll(() => microphone.isOpen()).toBe(true);
  expect(recorder.getSnapshot().status).toBe("recording");
  microphone.pullOut(false);
  await expect.poll(() => recorder.getSnapshot().status).toBe("failed");
  await expect.poll(completed).toEqual([[1]]);
});

test("no meeting is recorded in silence by a microphone that has gone before it begins", async () => {
  await host.dev({ rules: [{ path: "/v1/meeting-recordings", hold: "creation" }] });
  const recorder = new DesktopMeetingRecordingService("linyue");
  const started = recorder.start(null);
  await expect.poll(() => microphone.isOpen()).toBe(true);
  microphone.pullOut(false);
  await host.dev({ release: "creation" });
  await started;
  expect(recorder.getSnapshot()).toMatchObject({
    status: "failed",
    error: expect.stringContaining("麦克风"),
  });
});

test("whoever records with a muted microphone hears of it once, as long as it is so", async () => {
  const recorder = new DesktopMeetingRecordingService("linyue");
  await recorder.start(null);
  const seen = [true, false, true].map((muted) => {
    microphone.mute(muted);
    microphone.hear("one");
    return [recorder.getSnapshot().isMuted, toasts.get().length];
  });
  expect(seen).toEqual([
    [true, 1],
    [false, 0],
    [true, 0],
  ]);
  expect(showOsNotification).toHaveBeenCalledOnce();
  await recorder.stop();
  expect(recorder.getSnapshot().isMuted).toBe(false);
});

test("whoever records a call hears when the others are no longer in it", async () => {
  vi.stubGlobal("electron", { process: { platform: "win32" } });
  microphone.playOnComputer(1);
  const recorder = new DesktopMeetingRecordingService("linyue");
  await recorder.start(null);
  // Headphones were plugged in.
  microphone.playOnComputer(1);
  await new Promise((resolve) => setImmediate(resolve));
  expect(recorder.getSnapshot()).toMatchObject({ status: "recording", systemAudio: true });
  microphone.playOnComputer(null);
  await expect.poll(() => recorder.getSnapshot().systemAudio).toBe(false);
  expect(recorder.getSnapshot().systemAudioNotice).toBe("refusedSystemAudio");
  expect(toasts.get()).toHaveLength(1);
  expect(showOsNotification).toHaveBeenCalledOnce();
  await recorder.stop();
  expect(recorder.getSnapshot().systemAudioNotice).toBeNull();
});

test("a recording can be ended whatever the clock says, and its end tells how much longer the meeting was", async () => {
  const recorder = new DesktopMeetingRecordingService("linyue");
  await recorder.start(null);
  const lasted = vi.spyOn(performance, "now").mockReturnValue(performance.now() + 60_000);
  const clock = vi.spyOn(Date, "now").mockReturnValue(Date.now() - 86_400_000);
  expect(recorder.hasJustTurned()).toBe(false);
  microphone.hear("one");
  clock.mockRestore();
  lasted.mockRestore();
  const awake = vi.spyOn(Date, "now").mockReturnValue(Date.now() + 60_000);
  await recorder.stop();
  awake.mockRestore();
  const [ended] = await host.requests("/v1/meeting-recordings/*/complete-upload");
  expect(ended?.body).toMatchObject({ durationMs: 10_000 });
  expect(toasts.get().at(-1)?.message).toMatch("缺少约 50 秒");
});

test("a full disk keeps no part from the service", async () => {
  vi.stubGlobal("indexedDB", undefined);
  const recorder = new DesktopMeetingRecordingService("linyue");
  await recorder.start(null);
  microphone.hear("one");
  uploads.mockResolvedValueOnce(500).mockResolvedValueOnce(500);
  await recorder.stop();
  expect((await confirmed()).sort()).toEqual([1, 2]);
  expect(await completed()).toEqual([[1, 2]]);
  expect(recorder.getSnapshot().status).toBe("idle");
});

/** Leaves room for numbers, and none for sound. */
function fillDisk() {
  const put = IDBObjectStore.prototype.put;
  return vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(function (
    this: IDBObjectStore,
    value,
  ) {
    if (value.blob?.size > 0) throw new DOMException("No room", "QuotaExceededError");
    return put.call(this, value);
  });
}

test("a client that is killed on a full disk leaves out only what nobody has, and says so", async () => {
  const full = fillDisk();
  uploads.mockImplementation(async (part) => (part === 2 ? 413 : 200));
  const killed = new DesktopMeetingRecordingService("linyue");
  await killed.start(null);
  for (const part of ["one", "two", "three"]) microphone.hear(part);
  await expect.poll(() => killed.getSnapshot().uploadedParts).toBe(2);
  const told = () => toasts.get().map(({ message }) => message.slice(0, 10));
  expect(told()).toEqual(["磁盘已满，服务也无法"]);
  full.mockRestore();
  await kill(killed);

  new DesktopMeetingRecordingService("linyue");
  await expect.poll(completed).toEqual([[1, 3]]);
  expect(told()).toEqual(["磁盘已满，服务也无法", "会议录音已中断，此前", "会议录音已上传，但缺"]);
  expect(showOsNotification).toHaveBeenCalledOnce();
});

test("a part that a power cut has damaged does not keep the others here, nor one that is held for a moment", async () => {
  uploads.mockResolvedValue(503);
  const killed = new DesktopMeetingRecordingService("linyue");
  await killed.start(null);
  for (const part of ["one", "two", "three"]) microphone.hear(part);
  await expect.poll(() => latestStored(killed)).toBe("three".repeat(10));
  await kill(killed);
  uploads.mockResolvedValue(200);
  const unreadable = new Error("NotReadableError");
  vi.spyOn(Blob.prototype, "arrayBuffer")
    .mockRejectedValueOnce(unreadable)
    .mockRejectedValueOnce(unreadable)
    .mockRejectedValueOnce(unreadable);

  new DesktopMeetingRecordingService("linyue");
  await pass(40);
  await expect.poll(completed).toEqual([[2, 3]]);
  expect(toasts.get().at(-1)?.message).toMatch("缺少约 10 秒");
});

test("a full disk has room for a recording that was held for it", async () => {
  const full = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("No room", "QuotaExceededError");
  });
  leaveRoom.mockImplementationOnce(async () => full.mockRestore());
  const killed = new DesktopMeetingRecordingService("linyue");
  await killed.start(null);
  for (const part of ["one", "two", "three"]) microphone.hear(part);
  await expect.poll(() => killed.getSnapshot().uploadedParts).toBe(3);
  await kill(killed);

  new DesktopMeetingRecordingService("linyue");
  await expect.poll(completed).toEqual([[1, 2, 3]]);
});

test("what a full disk has not taken is still there after a sign-out", async () => {
  const full = fillDisk();
  const recorder = new DesktopMeetingRecordingService("linyue");
  await recorder.start(null);
  await signOut();
  await host.signIn("linyue");
  await expect.poll(completed).toEqual([[1]]);
  full.mockRestore();
});

test("an upload that the connection has cut goes on by itself after a while, or once the service is back", async () => {
  const recorder = new DesktopMeetingRecordingService("linyue");
  const record = async () => {
    uploads.mockRejectedValue(new TypeError("Failed to fetch"));
    await recorder.start(null);
    expect(formatApiError(await recorder.stop())).toMatch("网络");
  };
  await record();
  uploads.mockResolvedValue(200);
  vi.advanceTimersToNextTimer();
  await expect.poll(completed).toEqual([[1]]);

  await record();
  // By now the next try would be long in coming.
  await pass(40);
  uploads.mockResolvedValue(200);
  const service = "http://localhost:12001/v1/notifications";
  await host.dev({ rules: [{ path: "/v1/version", status: 503 }] });
  noticeReply(service);
  await expect.poll(() => host.requests("/v1/version")).toHaveLength(1);
  expect(await completed()).toEqual([[1]]);
  noticeReply(service, 200);
  await expect.poll(completed).toEqual([[1], [1]]);
});

test.each([
  ["darwin", 1, "MICROPHONE", "noSystemAudio"],
  ["win32", 1, "MIXED", null],
  ["win32", 0, "MICROPHONE", "silentSystemAudio"],
  ["win32", null, "MICROPHONE", "refusedSystemAudio"],
])("on %s with %j the computer's own sound is %s", async (platform, tracks, source, notice) => {
  vi.stubGlobal("electron", { process: { platform } });
  microphone.playOnComputer(tracks);
  const recorder = new DesktopMeetingRecordingService("linyue");
  await recorder.start("chat-1");
  expect(recorder.getSnapshot().systemAudioNotice).toBe(notice);
  const [created] = await host.requests("/v1/meeting-recordings");
  expect(created?.body).toMatchObject({ sessionId: "chat-1", captureSource: source });
});
