import { execFileSync } from "node:child_process";
import { mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { expect, test } from "vitest";
import { startClient } from "./client";

/** In the page. */
declare const window: Required<Window>;

test("no MCP server outlives the client, however stubborn it is", async () => {
  const userDataDir = mkdtempSync(join(tmpdir(), "mcp-servers-"));
  const program = resolve("dev/testing/mcpServer.mjs");
  const args = [program, "stubborn", userDataDir];
  const processes = () =>
    execFileSync("ps", ["-A", "-o", "args="], { encoding: "utf8" })
      .split("\n")
      .filter((line) => line.startsWith(`node ${args.join(" ")}`));

  writeFileSync(
    join(userDataDir, "zavik.desktop.mcp.json"),
    JSON.stringify({
      mcpServers: {
        direct: { command: "node", args },
        wrapped: { command: "sh", args: ["-c", 'node "$@"; true', "sh", ...args] },
      },
    }),
  );
  const client = await startClient({ userDataDir });
  await client.page.locator("#desktop-workspace-signin-cta").waitFor();
  const status = await client.page.evaluate(() => window.api.desktopMcp.reload());
  expect(status).toMatchObject({ ready: true, servers: [{ toolCount: 8 }, { toolCount: 8 }] });
  expect(processes()).toHaveLength(2);
  await client.close();
  await expect.poll(processes).toEqual([]);
});
