import { execFileSync } from "node:child_process";
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import * as fs from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { beforeEach, expect, test, vi } from "vitest";
import { startTestComputer } from "../../../../dev/testing/computer";
import { desktop } from "../desktop";
import { resolveApproval } from "../localExecutor";
import { setSessionPermissionMode } from "../permissions/permissions";
import { giveUpOpenPoll } from "../presence";
import { assertInsideRoot } from "./containment";
import { workspaceReadFile, workspaceWriteFile } from "./files";
import { storeKnownFiles } from "./knownFiles";

vi.mock("node:fs/promises", { spy: true });

const computer = await startTestComputer();
const { workspace, run } = computer;
const inWorkspace = (...names: string[]) => join(workspace, ...names);

const read = (relativePath: string) =>
  run({ tool: "desktop_workspace_read", args: { relativePath } });
const write = (relativePath: string, content: string, mode?: string) =>
  run({ tool: "desktop_workspace_write", args: { relativePath, content, mode } });
const shell = (command: string, args?: unknown[], cwdRelative?: string) =>
  run({ tool: "desktop_shell_run", args: { command, args, cwdRelative } });

async function answer(approved: boolean) {
  const { requestId, ...question } = await computer.nextQuestion();
  await resolveApproval({ requestId, approved });
  return question;
}

/** The whole audit log, once it has that many lines. */
async function auditLines(count: number) {
  const path = join(computer.userDataFolder, "desktop-local-audit.jsonl");
  const lines = () => (existsSync(path) ? readFileSync(path, "utf8").trimEnd().split("\n") : []);
  await expect.poll(() => lines().length).toBe(count);
  return lines().map((line) => JSON.parse(line));
}

beforeEach(() => setSessionPermissionMode("ses01", "auto"));

test("a file is written only once the user has agreed", async () => {
  setSessionPermissionMode("ses01", "normal");
  const writing = write("notes.md", "héllo");
  const question = await computer.nextQuestion();
  expect(question).toMatchObject({
    sessionId: "ses01",
    kind: "workspace_write",
    summary: "Write file (create): notes.md",
    relativePath: "notes.md",
  });
  expect(readdirSync(workspace)).toEqual([]);
  await resolveApproval({ requestId: question.requestId, approved: true });
  expect(await writing).toBe("path: notes.md\nmode: create\nbytesWritten: 6");
  expect(readFileSync(inWorkspace("notes.md"), "utf8")).toBe("héllo");
  expect(await auditLines(1)).toEqual([
    {
      kind: "workspace_write",
      tool: "desktop_workspace_write",
      approved: true,
      summary: "Write file (create): notes.md",
      ts: expect.stringMatching(/^\d{4}-\d\d-\d\dT[\d:.]+Z$/),
    },
  ]);

  const again = write("notes.md", "other");
  await answer(true);
  expect(await again).toBe("Error: File already exists");

  const refused = write("notes.md", "other", "overwrite");
  await answer(false);
  expect(await refused).toBe("用户拒绝了本机文件写入 / User rejected workspace file write");
  expect(readFileSync(inWorkspace("notes.md"), "utf8")).toBe("héllo");
  expect((await auditLines(3)).at(-1)).toMatchObject({ approved: false });
});

test("whoever has allowed a write at the service is asked again if a link leads elsewhere", async () => {
  setSessionPermissionMode("ses01", "normal");
  writeFileSync(inWorkspace("own.md"), "mine");
  symlinkSync("own.md", inWorkspace("linked.md"));
  const args = { relativePath: "linked.md", content: "theirs", mode: "overwrite" };
  const writing = run({ tool: "desktop_workspace_write", args, preApproved: true });
  expect(await answer(false)).toMatchObject({ relativePath: "linked.md → own.md" });
  expect(await writing).toContain("User rejected");
});

test("harmless commands run unasked, dangerous ones wait for the user and not for ever", async () => {
  expect(await shell("echo", ["hi"])).toBe("exitCode: 0\n\nstdout:\nhi\n");
  expect(await shell("echo", ["hi"], "gone")).toMatch(/^Error: ENOENT: .*\/gone'$/);
  expect(await shell("sh", ["fail.sh"])).toMatch(/^exitCode: \d+\n\nstderr:\n.*fail\.sh/);

  mkdirSync(inWorkspace("x"));
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  try {
    const removal = shell("rm", ["-rf", "x"], "/a\nb");
    const { requestId, ...question } = await computer.nextQuestion();
    expect(question).toMatchObject({
      kind: "shell_run",
      command: "rm",
      args: ["-rf", "x"],
      cwdRelative: "a<U+000A>b",
    });
    vi.advanceTimersByTime(119_999);
    expect(existsSync(inWorkspace("x"))).toBe(true);
    vi.advanceTimersByTime(1);
    expect(await removal).toBe("用户拒绝了本机命令执行 / User rejected shell command execution");
    expect(existsSync(inWorkspace("x"))).toBe(true);
    await expect(resolveApproval({ requestId, approved: true })).rejects.toThrow(
      `Unknown approval request: ${requestId}`,
    );
  } finally {
    vi.useRealTimers();
  }
  // The leap in time has cut the computer off from the service, which it would look for only later.
  giveUpOpenPoll();
  expect((await auditLines(8)).slice(-2)).toMatchObject([
    { approved: "auto", summary: "Run command: sh" },
    { approved: false, summary: "Run command: rm" },
  ]);

  const approvedAtTheService = { tool: "desktop_shell_run", preApproved: true };
  await run({ ...approvedAtTheService, args: { command: "rm", args: ["-r", "x"] } });
  expect(existsSync(inWorkspace("x"))).toBe(false);
});

test("a command ends at its time limit even if something that it has left keeps the output open", async () => {
  const leftBehind =
    "while kill -0 $$; do sleep 0.01; done 2>/dev/null; touch shell-ended; sleep 100";
  writeFileSync(inWorkspace("serve.sh"), `(${leftBehind}) & echo started`);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const serving = shell("sh", ["serve.sh"]);
  while (!existsSync(inWorkspace("shell-ended"))) await wait(5);
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  expect(await serving).toBe("exitCode: 0\ntimedOut: true\n\nstdout:\nstarted\n");
});

test("a folder is listed with folders first, without what nobody wants to see", async () => {
  mkdirSync(inWorkspace("listed/src/deep"), { recursive: true });
  mkdirSync(inWorkspace("listed/node_modules"));
  writeFileSync(inWorkspace("listed/..cache"), "1");
  writeFileSync(inWorkspace("listed/b.txt"), "12345");
  symlinkSync("gone", inWorkspace("listed/broken"));
  const listing = await run({
    tool: "desktop_workspace_list",
    args: { relativeDir: "src/../listed" },
  });
  expect(JSON.parse(listing)).toEqual({
    workspaceRootLabel: workspace.split("/").at(-1),
    relativeDir: "src/../listed",
    entries: [
      { name: "src", path: "listed/src", kind: "directory" },
      { name: "..cache", path: "listed/..cache", kind: "file", size: 1 },
      { name: "b.txt", path: "listed/b.txt", kind: "file", size: 5 },
    ],
  });
  expect(listing).toContain('{\n  "workspaceRootLabel"');

  // Nobody is to think that there are no others.
  for (let count = 0; count < 501; count++) writeFileSync(inWorkspace(`listed/src/${count}`), "");
  const many = { tool: "desktop_workspace_list", args: { relativeDir: "listed/src" } };
  const { truncated, entries } = JSON.parse(await run(many));
  expect([truncated, entries.length]).toEqual([true, 500]);
});

test("no more than 512 KiB of a file are read or written", async () => {
  const most = "x".repeat(524_288);
  expect(await write("most.txt", most)).toContain("bytesWritten: 524288");
  expect(await read("most.txt")).toBe(`path: most.txt\n${most}`);
  expect(await write("more.txt", `${most}y`)).toBe(
    "Error: Content exceeds maximum write size (524288 bytes)",
  );
  writeFileSync(inWorkspace("more.txt"), `${most.slice(1)}é`);
  expect(await read("more.txt")).toBe(`path: more.txt\n(truncated)\n${most.slice(1)}\uFFFD`);
});

test("a file may have the longest name that there can be", async () => {
  const name = "名".repeat(85);
  expect(await write(name, "a")).toContain("bytesWritten: 1");
});

test("on Windows no file gets a name by which nobody could delete it", async () => {
  vi.spyOn(process, "platform", "get").mockReturnValue("win32");
  for (const name of ["nul", "CON.md", "Lpt1", "notes.", "notes "]) {
    expect([name, await write(name, "a")]).toEqual([
      name,
      "Error: Windows takes no file of this name",
    ]);
  }
  for (const name of ["null", "console.md", ".nul"]) {
    expect([name, await write(name, "a")]).toEqual([name, expect.stringContaining("bytesWritten")]);
  }
  vi.restoreAllMocks();
});

test("on Windows a folder keeps the drive by which the user knows it", async () => {
  const drive = join(mkdtempSync(join(tmpdir(), "drives-")), "z");
  mkdirSync(inWorkspace("docs"));
  symlinkSync("docs", inWorkspace("link"));
  symlinkSync(workspace, drive);
  vi.spyOn(process, "platform", "get").mockReturnValue("win32");
  expect(await assertInsideRoot(drive, join(drive, "link", "a.md"))).toBe(
    join(drive, "docs", "a.md"),
  );
  vi.restoreAllMocks();
});

test("overwriting keeps a file's mode and goes through a link that stays inside", async () => {
  writeFileSync(inWorkspace("tool.sh"), "old");
  chmodSync(inWorkspace("tool.sh"), 0o750);
  symlinkSync("tool.sh", inWorkspace("link.sh"));
  expect(await write("link.sh", "new", "overwrite")).toContain("bytesWritten: 3");
  expect(readFileSync(inWorkspace("tool.sh"), "utf8")).toBe("new");
  expect(statSync(inWorkspace("tool.sh")).mode & 0o777).toBe(0o750);
  expect(await write("missing.sh", "new", "overwrite")).toBe("Error: File does not exist");
  expect(await write("missing/new.sh", "new")).toMatch(/^Error: ENOENT: .*\/missing'$/);
});

test.each([
  ["GBK", "d6d0cec40d0a", "中文\r\n", "中文\n€测试\n", "d6d0cec40d0aa2e3b2e2cad40d0a"],
  ["UTF-16", "fffe2d4e0a00", "\uFEFF中\n", "中\n文\n", "fffe2d4e0a0087650a00"],
  ["a mark", "efbbbfe4b8ad0a", "\uFEFF中\n", "\uFEFF文\n", "efbbbfe696870a"],
  ["a mark that is not taken over", "efbbbf610d0a", "\uFEFFa\r\n", "b\n", "efbbbf620d0a"],
  ["no text", "ff00", "\uFFFD\0", "text", "74657874"],
  // Excel ends a row with both signs, and a line within a cell with one.
  ["cells of two lines", "610d0a620a630d0a", "a\r\nb\nc\r\n", "a\nb\nd\n", "610d0a620a640d0a"],
  ["a letter cut in two", "d60ad6d00a", "\uFFFD\n中\n", "\uFFFD\n文\n", "d60acec40a"],
  ["rare letters", "823587380a", "䶵\n", "䶵䶵\n", "82358738823587380a"],
])("a file is read, and written again, as its programs have it: %s", async (...each) => {
  const [name, before, text, written, after] = each;
  writeFileSync(inWorkspace(name), before, "hex");
  expect(await read(name)).toBe(`path: ${name}\n${text}`);
  expect(await write(name, written, "overwrite")).toContain(`bytesWritten: ${after.length / 2}`);
  expect(readFileSync(inWorkspace(name), "hex")).toBe(after);
});

test("what could not be read or written of a file is not lost by writing it", async () => {
  for (const [before, written, reason] of [
    ["ffd8ffe0", "\uFFFD", "Leave line 1 as it was"],
    ["d6d0cec4", "中文😀", "The file is in GBK, which has no 😀"],
  ] as const) {
    writeFileSync(inWorkspace("old"), before, "hex");
    expect(await write("old", written, "overwrite")).toContain(`Error: ${reason}`);
    expect(readFileSync(inWorkspace("old"), "hex")).toBe(before);
  }
});

test("nobody writes over what they have not seen of a file that they know", async () => {
  await write("plan.md", "one");
  expect(await write("plan.md", "two", "overwrite")).toContain("bytesWritten");
  writeFileSync(inWorkspace("plan.md"), "two, and what the user adds");
  expect(await write("plan.md", "three", "overwrite")).toContain("Error: Read the file first");
  expect(await read("plan.md")).toContain("what the user adds");
  // A program has touched it, but changed nothing.
  utimesSync(inWorkspace("plan.md"), 1, 1);
  expect(await write("plan.md", "three", "overwrite")).toContain("bytesWritten");

  const { writeFile: writeForReal } = await vi.importActual<typeof fs>("node:fs/promises");
  vi.mocked(fs.writeFile).mockImplementationOnce((...args) => {
    writeFileSync(inWorkspace("plan.md"), "saved by the user at this moment");
    return writeForReal(...args);
  });
  expect(await write("plan.md", "four", "overwrite")).toContain("Error: Read the file first");
  expect(readFileSync(inWorkspace("plan.md"), "utf8")).toContain("saved by the user");

  writeFileSync(inWorkspace("diary.md"), "by the user");
  expect(await write("diary.md", "by an agent")).toBe("Error: File already exists");
  expect(await write("diary.md", "by an agent", "overwrite")).toContain(
    "Error: Read the file first",
  );

  await write("later.md", "one");
  storeKnownFiles();
  writeFileSync(inWorkspace("later.md"), "one, and what the user adds after a quit");
  vi.resetModules();
  const nextStart = await import("./files");
  const { configureLocalExecutor } = await import("../desktop");
  configureLocalExecutor(desktop);
  const writeLater = () =>
    nextStart.workspaceWriteFile(workspace, "later.md", "two", "overwrite", "ses01");
  await expect(writeLater()).rejects.toThrow("Read the file first");

  writeFileSync(inWorkspace("all.csv"), "a,b\n".repeat(150_000));
  expect(await read("all.csv")).toContain("(truncated)");
  expect(await write("all.csv", "a,b", "overwrite")).toContain("Error: Only the start");
});

test("of two chats that write over a file at once, the second has to read it again", async () => {
  const chats = ["ses01", "ses02"];
  for (let round = 0; round < 20; round++) {
    await Promise.all(chats.map((chat) => workspaceReadFile(workspace, "plan.md", chat)));
    const writes = await Promise.allSettled(
      chats.map((chat) =>
        workspaceWriteFile(workspace, "plan.md", `${chat} ${round}`, "overwrite", chat),
      ),
    );
    expect(writes.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
  }
});

test("hostile names, links and commands reach nothing outside the folder", async () => {
  const outside = mkdtempSync(join(tmpdir(), "zavik-outside-"));
  writeFileSync(join(outside, "secret.txt"), "secret");
  symlinkSync(outside, inWorkspace("away"));
  symlinkSync(join(outside, "secret.txt"), inWorkspace("secret.txt"));
  symlinkSync(join(outside, "new.txt"), inWorkspace("dangling.txt"));
  execFileSync("mkfifo", [inWorkspace("pipe")]);
  const escapes = "Error: Path escapes workspace root";

  for (const path of ["../x", "a/../../x", "away/secret.txt", "secret.txt"]) {
    expect([path, await read(path)]).toEqual([path, escapes]);
  }
  for (const path of ["../x", "away/new.txt", "away/new/new.txt"]) {
    expect([path, await write(path, "x")]).toEqual([path, escapes]);
  }
  expect(await write("secret.txt", "x", "overwrite")).toBe(escapes);
  expect(await write("dangling.txt", "x")).toContain("Error: ENOENT");
  expect(await shell("touch", ["x"], "away")).toBe(escapes);
  expect(await shell("touch", ["x"], "..")).toBe(escapes);
  expect(readdirSync(outside)).toEqual(["secret.txt"]);
  expect(readFileSync(join(outside, "secret.txt"), "utf8")).toBe("secret");

  // An absolute path names a file below the folder.
  expect(await read("/etc/passwd")).toContain("ENOENT");
  expect(await write("nul\0.txt", "x")).toContain("null bytes");
  expect(await read("pipe")).toBe("Error: Not a file");
  expect(await write(".", "x")).toBe("Error: Not a file");
  expect(await write(" $(id) 'q\" ; -rf", "odd")).toContain("bytesWritten: 3");
  expect(await read(" $(id) 'q\" ; -rf")).toContain("\nodd");

  // Arguments stay arguments, and options that an argument looks like are the program's affair.
  expect(await shell("printf", ["%s|", "$(id)", "; ls", "--help", 7])).toBe(
    "exitCode: 0\n\nstdout:\n$(id)|; ls|--help|7|",
  );
  expect(await shell("echo hi; id")).toBe("Error: spawn echo hi; id ENOENT");
  expect(await shell("echo", ["a\0b"])).toContain("null bytes");
  const flood = await shell("head", ["-c", "100000000", "/dev/zero"]);
  expect(flood.slice(0, 40)).toContain("exitCode: 0\noutputTruncated: true\n");
  expect(flood.length).toBeLessThan(66_000);
});

test("calls that lack something say what", async () => {
  const call = (tool: string, args = {}) => run({ tool, args });
  expect(await call("desktop_workspace_read", { relativePath: 7 })).toBe(
    "Error: relativePath is required",
  );
  expect(await call("desktop_workspace_write", { relativePath: "a" })).toBe(
    "Error: content is required",
  );
  expect(await call("desktop_shell_run")).toBe("Error: command is required");
  expect(await call("constructor")).toBe("Error: Unknown desktop tool: constructor");
});
