import { tmpdir } from "node:os";
import { expect, test } from "vitest";
import { installAgent } from "../../../../dev/testing/agents";
import { cursorBackend } from "./cursor";

test("on Windows, Cursor Agent gets a prompt whole that its scripts would spoil", async () => {
  installAgent(
    "cursor-agent",
    "console.log(args.at(-1)); for await (const line of heard) console.log(line);",
  );
  const turn = {
    prompt: 'Run "build --yolo".\n$HOME',
    cwd: tmpdir(),
    permissionMode: () => "normal" as const,
    signal: new AbortController().signal,
    requestApproval: async () => false,
  };
  const told = [];
  for await (const event of cursorBackend(turn, "win32")) told.push(event);
  expect(told).toMatchObject([
    { content: "--stream-partial-output" },
    { content: 'Run "build --yolo".' },
    { content: "$HOME" },
  ]);
});
