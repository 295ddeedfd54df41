// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";

const KEY = "zavik.desktop.sessionLocal";
const linInQingyu = { personId: "lin", organizationId: "qingyu" };

/** The client starts, and somebody is still signed in. */
async function start(member = linInQingyu) {
  vi.resetModules();
  const profile = { id: member.personId, email: "" };
  localStorage.setItem("zavik.desktop.userProfile", JSON.stringify(profile));
  const { beginMemberScope } = await import("../session/memberScope");
  const records = await import("./chatRecords");
  const settings = await import("./chatSettings");
  const { firstChatId } = await import("./firstChat");
  beginMemberScope(member);
  const ofSession = (sessionId: string) => settings.settingsOf(records.chatOfSession(sessionId));
  return { ...records, ...settings, firstChatId, beginMemberScope, ofSession };
}

beforeEach(() => localStorage.clear());

test("a new chat has what its own member chose for it, also after a restart", async () => {
  const before = await start();
  before.changeSettings("second", { workspaceRoot: "/tmp" });
  before.changeSettings(before.firstChatId(), { workspaceRoot: "/home/lin/work" });

  const setWorkspaceRoot = vi.fn(async () => {});
  vi.stubGlobal("api", { localExecutor: { setWorkspaceRoot, setPermissionMode: async () => {} } });
  const now = await start();
  for (const other of [
    { ...linInQingyu, organizationId: "harbor" },
    { ...linInQingyu, personId: "chen" },
  ]) {
    now.beginMemberScope(other);
    expect(now.chosenSettings(now.firstChatId())).toBeUndefined();
    expect(setWorkspaceRoot).toHaveBeenLastCalledWith({ sessionId: null, rootPath: null });
  }
  now.beginMemberScope(linInQingyu);
  expect(now.settingsOf(now.firstChatId()).workspaceRoot).toBe("/home/lin/work");
  expect(now.chosenSettings("second")).toBeUndefined();

  // The folder is that chat's alone once it has begun.
  now.nameSession(now.firstChatId(), "a");
  now.beginMemberScope(null);
  now.beginMemberScope(linInQingyu);
  expect(setWorkspaceRoot).toHaveBeenLastCalledWith({ sessionId: null, rootPath: null });
});

test("what is written is on the disk with every key", async () => {
  const onDisk: unknown[] = [];
  const before = await start();
  const { changeChat, chatOfSession } = before;
  const asked = { id: "q", text: "asked?", attachments: [], earlier: new Set(["m"]) };
  const next = { id: "r", text: "next?", attachments: [] };
  const meant = { text: "half a question", chosenAgentId: "scout", connectionIds: [] };
  changeChat("new", meant);
  changeChat("other", { text: "another" });
  changeChat(chatOfSession("a"), { text: "more", onItsWay: [asked, next] });
  changeChat(chatOfSession("b"), { text: "sent" });
  changeChat(chatOfSession("b"), { text: "" });

  // One more start loses none of them, and begins with the same.
  await start();
  const now = await start();
  const { readChat, firstChatId, unbegunChat } = now;
  expect(readChat(firstChatId())).toMatchObject(meant);
  const another = readChat(unbegunChat(undefined, [firstChatId()]));
  expect(another).toMatchObject({ text: "another", connectionIds: null });
  expect(readChat(now.chatOfSession("a"))).toMatchObject({
    text: "asked?\nnext?\nmore",
    doubtful: asked,
  });
  expect(readChat(now.chatOfSession("b")).text).toBe("");
  const { readRecords, whenWritten } = await import("@/renderer/kit/storage");
  const key = `zavik.desktop.composerDrafts:lin:qingyu/${firstChatId()}`;
  whenWritten(() => onDisk.push(readRecords(key)[0]?.value));
  now.changeChat(firstChatId(), { text: "more" });
  now.changeChat(firstChatId(), { text: "more and" });
  expect(onDisk).toEqual(
    [
      { ...meant, text: "more" },
      { ...meant, text: "more and" },
    ].map((draft) => expect.objectContaining(draft)),
  );
  now.beginMemberScope({ ...linInQingyu, personId: "chen" });
  expect(readChat(firstChatId()).text).toBe("");
});

test("what was written in an earlier version is taken over, also beside what was written since", async () => {
  const key = "zavik.desktop.composerDrafts:lin:qingyu";
  const inEarlierVersion = async (...texts: string[]) => {
    const ofSession = { sessionId: "a", text: texts.join(" ") };
    localStorage.setItem(key, JSON.stringify([...texts.map((text) => ({ text })), ofSession]));
    await start();
  };
  await inEarlierVersion("one", "two");
  await inEarlierVersion("three", "four");
  const { chats } = await start();
  const texts = Object.values(chats.get()).map(({ text }) => text);
  expect(texts.toSorted()).toEqual(["four", "one", "one two\nthree four", "three", "two"]);
});

test("files are there again after a restart, and those that had not gone up are named", async () => {
  const before = await start();
  const file = { fileName: "a.png", mimeType: "image/png", url: "https://a" };
  const uploads = [{ ...file, id: "up", fileName: "b.png", percent: 4 }];
  before.changeChat("new", { files: [{ ...file, id: "there" }], uploads });
  const { readChat, firstChatId } = await start();
  expect(readChat(firstChatId())).toMatchObject({
    files: [{ ...file, id: "there" }],
    uploads: [],
    fileError: "b.png: 离开时未传完，请重新添加",
  });
});

test("a chat begins with the mode that its member chose last, in whatever chat", async () => {
  const before = await start();
  before.changeSettings("waiting", { workspaceRoot: "/home/lin/work", permissionMode: "auto" });
  before.choosePermissionMode("a", "normal");
  expect(before.settingsOf("waiting").permissionMode).toBe("normal");
  before.changeSettings("b", { permissionMode: "auto" });
  expect(before.settingsOf("new").permissionMode).toBe("normal");
  const now = await start();
  expect(now.settingsOf(now.firstChatId()).permissionMode).toBe("normal");
  now.beginMemberScope({ ...linInQingyu, personId: "chen" });
  expect(now.settingsOf(now.firstChatId()).permissionMode).toBe("auto");
});

test("a new chat stays the same when the service names its session", async () => {
  const { changeChat, changeSettings, readChat, ...chats } = await start();
  changeChat("new", { text: "goes on", isBeginning: true });
  changeSettings("new", { permissionMode: "normal" });
  chats.nameSession("new", "a");
  expect(chats.chatOfSession("a")).toBe("new");
  expect(readChat("new")).toMatchObject({ sessionId: "a", text: "goes on", isBeginning: false });
  expect(chats.ofSession("a").permissionMode).toBe("normal");

  // Its link was quicker.
  changeSettings(chats.chatOfSession("b"), { permissionMode: "normal" });
  chats.nameSession("next", "b");
  expect(chats.chatOfSession("b")).toBe("next");
  expect(chats.ofSession("b").permissionMode).toBe("normal");
});

test("a chat that was left before its first question waits for the next new one", async () => {
  const { changeChat, unbegunChat } = await start();
  changeChat("asked", { isBeginning: true });
  changeChat("shown", { text: "in another pane" });
  changeChat("left", { text: "half a question" });
  expect(unbegunChat("shown", ["shown"])).toBe("shown");
  expect(unbegunChat("asked", ["asked", "shown"])).toBe("left");
  expect(unbegunChat("blank", ["blank"])).toBe("left");
  changeChat("left", { chosenAgentId: "scout" });
  expect(unbegunChat("asked", ["asked", "shown"], "scout")).toBe("left");
  expect(["asked", "shown", "left"]).not.toContain(unbegunChat("asked", ["shown"], "steward"));
  changeChat("left", { sessionId: "a" });
  expect(["asked", "shown", "left"]).not.toContain(unbegunChat("asked", ["asked", "shown"]));
});

test("what earlier versions kept for all chats goes on for the person who used them", async () => {
  const earlier = { bySession: { a: { permissionMode: "default" } }, byPane: { "pane-1": {} } };
  localStorage.setItem(KEY, JSON.stringify(earlier));
  localStorage.setItem("zavik.desktop.workspaceRoot", "/home/lin/work");
  const now = await start();
  expect(now.ofSession("a").permissionMode).toBe("normal");
  expect(now.settingsOf(now.firstChatId())).toEqual({
    workspaceRoot: "/home/lin/work",
    permissionMode: "auto",
  });
  now.beginMemberScope({ personId: "chen", organizationId: "qingyu" });
  expect(now.ofSession("a").permissionMode).toBe("auto");
  expect(now.chosenSettings(now.firstChatId())).toBeUndefined();
});

test.each(["{", "[]", '{"bySession":{"a":"x"}}', '{"bySession":{"a":{"workspaceRoot":7}}}'])(
  "a damaged entry reads as no settings: %s",
  async (text) => {
    localStorage.setItem(`${KEY}:lin:qingyu`, text);
    const { ofSession } = await start();
    expect(ofSession("a")).toEqual({ workspaceRoot: null, permissionMode: "auto" });
  },
);
