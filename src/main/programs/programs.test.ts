import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { hurryClock, isAlive } from "../../../dev/testing/processes";
import { linesOf } from "./outputLines";
import { runProgram, startProgram } from "./programs";

const limits = { timeoutMs: 60_000, maxOutputBytes: 1000 };

/** Leaves the group of whoever starts it. macOS has no `setsid`. */
const ESCAPING = "perl -e 'setpgrp; exec qw(sleep 20)'";

afterEach(() => vi.restoreAllMocks());

test("a program gets its arguments as they are and answers with code and output", async () => {
  const hostile = ["$HOME; exit 1", "a b", "'\"", "-n"];
  expect(await runProgram("printf", ["%s\n", ...hostile], limits)).toEqual({
    exitCode: 0,
    endedBy: null,
    stdout: `${hostile.join("\n")}\n`,
    stderr: "",
    truncated: false,
    timedOut: false,
  });
  const failing = await runProgram("sh", ["-c", "cat; echo no >&2; exit 3"], limits);
  expect(failing).toMatchObject({ exitCode: 3, stdout: "", stderr: "no\n" });
  await expect(runProgram("no-such-program", [], limits)).rejects.toThrow("ENOENT");
});

test.each([
  [1000, false],
  [1001, true],
  [50_000_000, true],
])("of %i bytes of output the first 1000 are kept", async (size, truncated) => {
  const result = await runProgram("sh", ["-c", `yes | head -c ${size}`], limits);
  expect(result).toMatchObject({ exitCode: 0, truncated });
  expect(result.stdout).toBe("y\n".repeat(500));
});

test("the time limit ends what the program has started, and nothing can hold the result back", async () => {
  hurryClock();
  const script = `
    (trap '' TERM; while :; do sleep 0.1; done) & echo $!
    ${ESCAPING} & echo $!
    wait`;
  const result = await runProgram("sh", ["-c", script], { ...limits, timeoutMs: 200 });
  const [stubborn = 0, escaped = 0] = result.stdout.split("\n").map(Number);
  expect(result).toMatchObject({ exitCode: null, timedOut: true });
  await expect.poll(() => isAlive(stubborn)).toBe(false);
  // It has left the program's group and holds its output, so the result came in spite of it.
  expect(isAlive(escaped)).toBe(true);
  process.kill(escaped);
});

test("nobody waits for a program that cannot be killed, as one that runs as another user", async () => {
  hurryClock();
  const kill = vi.spyOn(process, "kill").mockImplementation(() => {
    throw new Error("EPERM");
  });
  const running = runProgram("sh", ["-c", "echo $$; exec sleep 20"], { ...limits, timeoutMs: 200 });
  const { stdout, ...result } = await running;
  expect(result).toMatchObject({ exitCode: null, endedBy: null, timedOut: true });
  kill.mockRestore();
  process.kill(Number(stdout));
});

test("a conversation goes line by line until it is aborted", async () => {
  const end = new AbortController();
  const program = startProgram("cat", [], { signal: end.signal });
  const lines = linesOf(program.stdout);
  const next = async () => (await lines.next()).value;

  program.stdin.write('{"a":"1\u20282\r3"}\nsecond\n');
  expect(await next()).toBe('{"a":"1\u20282\r3"}\n');
  expect(await next()).toBe("second\n");

  const [head, tail] = [Buffer.from("é").subarray(0, 1), Buffer.from("é").subarray(1)];
  program.stdin.write(head, () => setTimeout(() => program.stdin.write(tail), 50));
  program.stdout.once("data", () => end.abort());
  expect(await next()).toBe("é");
  expect(await next()).toBeUndefined();
  expect(await program.ended).toEqual({ exitCode: null, endedBy: "SIGTERM" });
});

test("nothing is started for those who have been stopped before", async () => {
  const signal = AbortSignal.abort();
  await expect(runProgram("true", [], { ...limits, signal })).rejects.toThrow("aborted");
  expect(() => startProgram("true", [], { signal })).toThrow("aborted");
});

test("what a program has started ends with it, and nothing holds its end back", async () => {
  hurryClock();
  const program = startProgram("sh", [
    "-c",
    `sleep 20 & echo $!; ${ESCAPING} & echo $!; sleep 0.5; exit 3`,
  ]);
  const pids: number[] = [];
  for await (const line of linesOf(program.stdout)) pids.push(Number(line));
  expect(await program.ended).toEqual({ exitCode: 3, endedBy: null });
  const [left = 0, escaped = 0] = pids;
  await expect.poll(() => isAlive(left)).toBe(false);
  process.kill(escaped);
});

test("what runs ends also with a host that is killed, and can clean up before", async () => {
  const folder = mkdtempSync(join(tmpdir(), "killed-"));
  const host = `
    const { runProgram, startProgram } = require("./src/main/programs/programs.ts");
    const limits = ${JSON.stringify({ ...limits, cwd: folder })};
    const script = "trap 'touch cleaned' EXIT; touch begun; sleep 60";
    startProgram("bash", ["-c", script], { cwd: limits.cwd });
    const stubborn = startProgram("sh", ["-c", "trap '' HUP TERM; echo $$; sleep 60"]);
    stubborn.stdout.once("data", async (pid) => {
      const leaving = ["-c", "sleep 60 >/dev/null 2>&1 & echo $!"];
      const { stdout: left } = await runProgram("sh", leaving, limits);
      console.log("[" + pid + "," + left + "]");
    });`;
  const killed = spawn(process.execPath, ["--require", "tsx/cjs", "-e", host]);
  const [told] = await once(killed.stdout, "data");
  const [running, left] = JSON.parse(told);
  await expect.poll(() => existsSync(join(folder, "begun"))).toBe(true);
  expect(isAlive(running)).toBe(true);
  killed.kill("SIGKILL");
  await expect.poll(() => isAlive(running)).toBe(false);
  await expect.poll(() => existsSync(join(folder, "cleaned"))).toBe(true);
  // The number of a program that has ended may be another's.
  expect(isAlive(left)).toBe(true);
  process.kill(left);
});

test("a program that cannot be started ends its output and tells why", async () => {
  const program = startProgram("no-such-program", []);
  program.stdin.write("unheard\n");
  expect(await linesOf(program.stdout).next()).toMatchObject({ done: true });
  await expect(program.ended).rejects.toMatchObject({ code: "ENOENT" });
});
