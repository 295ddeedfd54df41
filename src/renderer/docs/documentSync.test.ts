// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import {
  fetchRuntimeDocumentBySlug,
  type RuntimeDocument,
} from "@/renderer/client/documents/documents";
import { switchDesktopOrganization } from "@/renderer/client/session/organizations";
import { toasts } from "@/renderer/kit/toast";
import { installTestHost } from "../../../dev/testing/host";
import { createDocumentSync, openDocumentSync, sendDrafts } from "./documentSync";
import { hasUnstoredText } from "./documentText";

const host = installTestHost();
const PATH = "/v1/documents/by-id/handbook";
let handbook: RuntimeDocument;

const load = async () => (await fetchRuntimeDocumentBySlug("handbook")).document;

beforeEach(async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  localStorage.clear();
  await host.dev({ reset: true });
  await host.signIn("linyue");
  handbook = await load();
});

const sent = async () =>
  (await host.requests(PATH)).map(
    ({ body }) => body as { body: string; expectedUpdatedAt?: string },
  );
const refuse = (status: number, body: unknown = "") =>
  host.dev({ rules: [{ path: PATH, status, body }] });

/** The next request for the document reaches the service; nobody hears what has become of it. */
const loseAnswer = () => host.dev({ rules: [{ path: PATH, status: 502, body: "", done: true }] });

type DocumentSync = ReturnType<typeof createDocumentSync>;

async function save(sync: DocumentSync, body: string) {
  sync.setBody(body);
  await sync.save();
}

let changes = 0;

/** Somebody else changes the document. */
function changeElsewhere(set: Partial<RuntimeDocument>) {
  changes += 1;
  const updatedAt = new Date(Date.UTC(2030, 0, changes)).toISOString();
  return host.dev({ patch: { record: "document", id: "handbook", set: { ...set, updatedAt } } });
}

test("saves follow each other, each from the version that the last one has left", async () => {
  const sync = createDocumentSync(handbook);
  await host.dev({ rules: [{ path: PATH, hold: "save" }] });
  sync.setBody("one");
  const first = sync.save();
  await expect.poll(sent).toHaveLength(1);
  sync.setBody("two");
  const second = sync.save();
  await host.dev({ release: "save" });
  await first;
  expect(sync.get()).toMatchObject({ body: "two", savedBody: "one" });
  const { baseUpdatedAt } = sync.get();
  await host.dev({ release: "save" });
  await second;
  expect((await sent()).map(({ expectedUpdatedAt }) => expectedUpdatedAt)).toEqual([
    handbook.updatedAt,
    baseUpdatedAt,
  ]);
  sync.setBody("three");
  sync.cancel();
  expect(sync.get().body).toBe("two");
});

test.each([
  ["keep", "mine"],
  ["discard", "theirs"],
])("a conflict stands until the user decides to %s the own text", async (choice, body) => {
  const other = createDocumentSync(handbook);
  const sync = createDocumentSync(handbook);
  await save(other, "theirs");
  await save(sync, "mine");
  const currentUpdatedAt = other.get().baseUpdatedAt;
  // Also through an edit that is given up, and a crash.
  sync.cancel();
  expect(sync.get()).toMatchObject({ body: "mine", conflict: { currentUpdatedAt } });
  expect(createDocumentSync(handbook).get().body).toBe("mine");

  await (choice === "keep" ? sync.resolveConflictKeepLocal() : sync.resolveConflictDiscardLocal());
  expect(sync.get()).toMatchObject({ body, savedBody: body, conflict: null });
  expect((await load()).body).toBe(body);
});

test("nobody's words are written over unseen, also after the user has decided to keep the own text", async () => {
  const sync = createDocumentSync(handbook);
  await changeElsewhere({ body: "theirs" });
  await save(sync, "mine");
  const seen = sync.get().conflict;
  await changeElsewhere({ body: "theirs, and more" });
  await expect(sync.resolveConflictKeepLocal()).rejects.toThrow();
  expect(sync.get()).toMatchObject({ body: "mine", storedBody: "mine" });
  expect(sync.get().conflict).not.toEqual(seen);
  expect((await load()).body).toBe("theirs, and more");
  await sync.resolveConflictKeepLocal();
  expect((await load()).body).toBe("mine");
});

test("a revision is made of the newest text, and of none that somebody types in", async () => {
  const other = createDocumentSync(handbook);
  const sync = createDocumentSync(handbook);
  await save(other, "theirs");
  const revise = () => sync.saveRevised((body) => `${body}!`);
  await refuse(403);
  await expect(revise()).rejects.toMatchObject({ status: 403 });
  expect(sync.get()).toMatchObject({ body: "theirs", savedBody: "theirs" });
  await loseAnswer();
  await revise();
  expect((await load()).body).toBe("theirs!");
  expect(sync.get().savedBody).toBe("theirs!");
  sync.setBody("mine");
  await revise();
  expect(sync.get().body).toBe("mine");
  expect((await load()).body).toBe("theirs!");

  await refuse(503);
  await sync.save();
  await revise();
  expect((await load()).body).toBe("mine!");
  await refuse(503);
  await save(sync, "mine again");
  await other.resolveConflictKeepLocal();
  await revise();
  expect(sync.get()).toMatchObject({ body: "mine again", conflict: expect.anything() });
  await sync.resolveConflictDiscardLocal();
  expect(sync.get().body).toBe("theirs");
});

test("a revision is laid on what somebody else has saved a moment before it", async () => {
  const sync = createDocumentSync(handbook);
  await host.dev({ rules: [{ path: PATH, hold: "save" }] });
  const revising = sync.saveRevised((body) => `${body}!`);
  await expect.poll(sent).toHaveLength(1);
  await changeElsewhere({ body: "theirs" });
  await host.dev({ release: "save" });
  await revising;
  expect(sync.get()).toMatchObject({ body: "theirs!", savedBody: "theirs!", conflict: null });
  expect((await load()).body).toBe("theirs!");
});

test("a newer version takes the place of a text that is read, and of none that is unsaved", async () => {
  const other = createDocumentSync(handbook);
  const sync = createDocumentSync(handbook);
  await save(other, "theirs");
  const newer = await load();
  sync.take(newer);
  expect(sync.get().body).toBe("theirs");
  // A reload may have begun before the last save.
  sync.take(handbook);
  expect(sync.get().body).toBe("theirs");

  sync.setBody("mine");
  sync.take({ ...newer, body: "theirs again", updatedAt: "2999-01-01T00:00:00.000Z" });
  expect(sync.get()).toMatchObject({ body: "mine", baseUpdatedAt: newer.updatedAt });
  sync.cancel();
  expect(sync.get().body).toBe("theirs again");
});

test.each([
  ["nothing yet", "一。二。", "一。二。三。"],
  ["a few words", "我。一。二。", "我。一。二。三。"],
  ["words in the same place", "一。二。我。", "一。二。三。我。"],
  ["other words for those that others have changed", "一。我。", null],
])(
  "an edit goes on with what others have written before it, also after %s",
  async (_, mine, both) => {
    await changeElsewhere({ body: "一。二。" });
    const sync = createDocumentSync(await load());
    await changeElsewhere({ body: both ? "一。二。三。" : "一。二三。" });
    const begun = sync.catchUp();
    sync.setBody(mine);
    if (mine !== sync.get().savedBody) await sync.save();
    await begun;
    if (both) expect(sync.get()).toMatchObject({ body: both, savedBody: both, conflict: null });
    else expect(sync.get()).toMatchObject({ body: mine, conflict: expect.anything() });
    await sync.resolveConflictDiscardLocal();
  },
);

test("words that may have arrived are not laid on what others have made of them", async () => {
  await changeElsewhere({ body: "一。" });
  const sync = createDocumentSync(await load());
  await loseAnswer();
  await save(sync, "一。我。");
  await changeElsewhere({ body: "一。我。二。" });
  await sync.catchUp();
  expect(sync.get().body).toBe("一。我。");
  await sync.resolveConflictDiscardLocal();
});

test("without a connection a text waits here, for its writer alone, and follows once there is one", async () => {
  const sync = createDocumentSync(handbook);
  const end = sync.follow();
  await refuse(503);
  await save(sync, "on the train");
  expect(hasUnstoredText(sync.get())).toBe(false);
  end();

  await switchDesktopOrganization("harbor");
  expect(createDocumentSync(handbook).get().body).toBe(handbook.body);
  await host.signIn("suqing");
  expect(createDocumentSync(handbook).get().body).toBe(handbook.body);
  await host.signIn("linyue");

  const again = createDocumentSync(handbook);
  const endAgain = again.follow();
  expect(again.get()).toMatchObject({ body: "on the train", storedBody: "on the train" });
  again.setBody("half a sen");
  await host.dev({ rules: [] });
  await sendDrafts();
  const sent = { body: "half a sen", savedBody: "on the train", storedBody: null };
  expect(again.get()).toMatchObject(sent);
  expect(createDocumentSync(await load()).get().storedBody).toBeNull();
  endAgain();
});

/** The service fails while the document is saved, and its screen goes. */
async function leaveUnsent(text: string) {
  const sync = openDocumentSync(await load());
  const leave = sync.follow();
  await refuse(503);
  await save(sync, text);
  leave();
}

test("a text that waits here is sent without its document being opened, unless that has changed", async () => {
  await leaveUnsent("one");
  await sendDrafts();
  expect((await load()).body).toBe("one");

  await leaveUnsent("two");
  await changeElsewhere({ body: "theirs" });
  toasts.set([]);
  await sendDrafts();
  const attempts = await sent();
  await sendDrafts();
  expect(await sent()).toEqual(attempts);
  // Its writer may believe that it has been saved since.
  expect(toasts.get().map(({ message }) => message)).toEqual([
    expect.stringContaining(handbook.title),
  ]);
  await changeElsewhere({ body: "theirs, and more" });
  const again = openDocumentSync(await load());
  const leave = again.follow();
  await expect.poll(() => again.get().conflict?.body).toBe("theirs, and more");
  expect(again.get().storedBody).toBe("two");
  await again.resolveConflictDiscardLocal();
  expect(again.get().body).toBe("theirs, and more");
  leave();
});

test("a waiting text that the service refuses is not sent again until its writer sees it", async () => {
  await leaveUnsent("mine");
  await host.dev({ rules: [{ path: PATH, status: 403, times: 9 }] });
  toasts.set([]);
  const before = (await sent()).length;
  await sendDrafts();
  await sendDrafts();
  expect(await sent()).toHaveLength(before + 1);
  expect(toasts.get()).toHaveLength(1);
  const sync = openDocumentSync(handbook);
  const leave = sync.follow();
  await expect.poll(sent).toHaveLength(before + 2);
  await sync.resolveConflictDiscardLocal();
  leave();
});

test("a save whose answer names no version leaves later changes of others alone", async () => {
  const sync = createDocumentSync(handbook);
  await host.dev({ rules: [{ path: PATH, status: 200, body: { document: {} }, done: true }] });
  await save(sync, "one");
  await changeElsewhere({ body: "theirs" });
  await save(sync, "two");
  expect(sync.get().conflict).not.toBeNull();
  await sync.resolveConflictDiscardLocal();
  expect(sync.get().body).toBe("theirs");
});

test("another name is no other text", async () => {
  const sync = createDocumentSync(handbook);
  await changeElsewhere({ title: "Guide" });
  await save(sync, "one");
  expect(sync.get()).toMatchObject({ savedBody: "one", conflict: null });
  await leaveUnsent("two");
  await changeElsewhere({ title: "Handbook" });
  await sendDrafts();
  expect((await load()).body).toBe("two");
});

test("what is typed when the session ends is there for its writer, and not sent by itself", async () => {
  const end = openDocumentSync(handbook).follow();
  openDocumentSync(handbook).setBody("not yet saved");
  await host.signIn("suqing");
  end();
  expect(openDocumentSync(handbook).get().body).toBe(handbook.body);
  await host.signIn("linyue");
  await sendDrafts();
  expect(await sent()).toEqual([]);
  const again = openDocumentSync(handbook);
  expect(again.get()).toMatchObject({ body: "not yet saved", storedBody: null });
  await again.save();
  expect((await load()).body).toBe("not yet saved");
});

test("a document that was on its way while an own text went out is no older one", async () => {
  await leaveUnsent("one");
  const before = await load();
  await sendDrafts();
  const sync = openDocumentSync(before);
  expect(sync.get().body).toBe("one");
  await save(sync, "one, two");
  expect(sync.get()).toMatchObject({ savedBody: "one, two", conflict: null });
});

test("after a crash, own texts that nobody has answered are still nobody else's", async () => {
  const sync = openDocumentSync(handbook);
  const end = sync.follow();
  await loseAnswer();
  await save(sync, "one");
  await refuse(503);
  await save(sync, "one, two");
  sync.setBody("one, two, three");
  const again = createDocumentSync(await load());
  expect(again.get()).toMatchObject({ body: "one, two, three", storedBody: "one, two" });
  await again.save();
  expect(again.get()).toMatchObject({ savedBody: "one, two, three", conflict: null });
  end();
});

test("a document that names no version is saved like any other, and not over others' words", async () => {
  const sync = createDocumentSync({ ...handbook, updatedAt: "" });
  await save(sync, "mine");
  expect(sync.get()).toMatchObject({ savedBody: "mine", conflict: null });
  const again = createDocumentSync({ ...(await load()), updatedAt: "" });
  await changeElsewhere({ body: "theirs" });
  await save(again, "mine again");
  expect(again.get().conflict).not.toBeNull();
  await again.resolveConflictDiscardLocal();
  expect(again.get().body).toBe("theirs");
});

test.each([409, 403, 503])(
  "a save that fails with %s after its screen has gone leaves the text, and says so",
  async (status) => {
    toasts.set([]);
    const sync = openDocumentSync(handbook);
    const leave = sync.follow();
    await host.dev({ rules: [{ path: PATH, hold: "save", status, body: "" }] });
    sync.setBody("mine");
    const saving = sync.save().catch(() => {});
    await expect.poll(sent).toHaveLength(1);
    leave();
    expect(openDocumentSync(handbook).get().body).toBe("mine");
    await host.dev({ release: "save" });
    await saving;
    const again = openDocumentSync(handbook);
    expect(again.get().storedBody).toBe("mine");
    expect(toasts.get().map(({ message }) => message)).toEqual([
      expect.stringContaining(handbook.title),
    ]);
    await again.save();
    expect((await load()).body).toBe("mine");
  },
);

test("a client that is closed during a save finds the text at its next start", async () => {
  const sync = createDocumentSync(handbook);
  await host.dev({ rules: [{ path: PATH, hold: "save" }] });
  sync.setBody("mine");
  const saving = sync.save();
  await expect.poll(sent).toHaveLength(1);
  expect(createDocumentSync(handbook).get().storedBody).toBe("mine");
  await host.dev({ release: "save" });
  await saving;
  expect(createDocumentSync(handbook).get().storedBody).toBeNull();
});

test("an own save whose answer is lost is nobody else's change", async () => {
  const sync = openDocumentSync(handbook);
  const end = sync.follow();
  await loseAnswer();
  await save(sync, "one");
  expect(sync.get().storedBody).toBe("one");
  await sendDrafts();
  expect(sync.get()).toMatchObject({ savedBody: "one", storedBody: null, conflict: null });

  await loseAnswer();
  await save(sync, "two");
  await save(sync, "three");
  expect(sync.get()).toMatchObject({ savedBody: "three", storedBody: null, conflict: null });
  expect((await load()).body).toBe("three");

  // Nor is it with a later one that has not arrived, or while nobody can see what has.
  await loseAnswer();
  await save(sync, "four");
  await host.dev({ rules: [{ path: "/v1/documents/by-slug/handbook", status: 503 }] });
  await save(sync, "five");
  expect(sync.get()).toMatchObject({ storedBody: "five", conflict: null });
  end();
  await sendDrafts();
  expect((await load()).body).toBe("five");
});

test("an own text that somebody else has brought back is theirs", async () => {
  const sync = createDocumentSync(handbook);
  for (const body of ["one", "two"]) {
    await save(sync, body);
  }
  await changeElsewhere({ body: "one" });
  await save(sync, "two, three");
  expect(sync.get().conflict).not.toBeNull();
  await sync.resolveConflictDiscardLocal();
});

test("a document whose deletion was not answered is gone, and its draft with it", async () => {
  const sync = createDocumentSync(handbook);
  await refuse(503);
  await save(sync, "mine");
  await refuse(403);
  await expect(sync.remove()).rejects.toThrow();
  expect(createDocumentSync(handbook).get().storedBody).toBe("mine");

  await loseAnswer();
  await sync.remove();
  await sync.remove();
  await expect(load()).rejects.toThrow("404");
  expect(createDocumentSync(handbook).get().storedBody).toBeNull();
});

test.each([
  ["refused", 400, { error: "太长" }],
  ["neither sent nor stored", 503, ""],
])("a text that is %s is reported and stays", async (_, status, body) => {
  const sync = createDocumentSync(handbook);
  await refuse(status, body);
  vi.spyOn(localStorage, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  sync.setBody("mine");
  await expect(sync.save()).rejects.toThrow();
  vi.restoreAllMocks();
  expect(sync.get()).toMatchObject({ body: "mine", storedBody: null });
});
