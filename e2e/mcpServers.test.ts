import { execFileSync } from "node:child_process";
import { existsSync, mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { expect, test } from "vitest";
import { ask, dev, requests, signIn, startClient } from "./client";

test("the first question knows the tools of servers that are starting, and none outlives the client", async () => {
  const userDataDir = mkdtempSync(join(tmpdir(), "mcp-servers-"));
  const program = resolve("dev/testing/mcpServer.mjs");
  const args = (way: string) => [program, way, userDataDir];
  const processes = () =>
    execFileSync("ps", ["-A", "-o", "args="], { encoding: "utf8" })
      .split("\n")
      .filter((line) => line.startsWith(`node ${program}`) && line.endsWith(userDataDir));

  writeFileSync(
    join(userDataDir, "zavik.desktop.mcp.json"),
    JSON.stringify({
      mcpServers: {
        direct: { command: "node", args: args("tidy"), cwd: userDataDir },
        slow: {
          command: "sh",
          args: ["-c", 'sleep 2; node "$@"; true', "sh", ...args("stubborn")],
        },
      },
    }),
  );
  await dev({ reset: true, pace: 0 });
  const client = await startClient({ userDataDir });
  await signIn(client);
  await ask(client, "你好");
  const offers = async () => {
    const turns = await requests({ method: "POST", path: "/v1/chat/stream" });
    return turns.map(({ body }) => (body as { desktopLocal: object }).desktopLocal);
  };
  const mcpTools = expect.arrayContaining([
    expect.objectContaining({ name: "desktop_mcp_direct__echo" }),
    expect.objectContaining({ name: "desktop_mcp_slow__echo" }),
  ]);
  await expect
    .poll(offers, { timeout: 20_000 })
    .toMatchObject([{ mcpTools, toolsManifest: { mcpTools } }]);

  expect(processes()).toHaveLength(2);
  await client.close();
  await expect.poll(processes).toEqual([]);
  expect(existsSync(join(userDataDir, "tidied"))).toBe(true);
});
