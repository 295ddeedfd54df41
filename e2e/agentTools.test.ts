import { existsSync, mkdtempSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { PendingDesktopLocalApproval } from "@/bridge/approvals";
import { type Client, dev, requests, results, signIn, startClient } from "./client";

/** In the page. */
declare const window: Required<Window> & { asked: PendingDesktopLocalApproval[] };

const workspace = mkdtempSync(join(tmpdir(), "workspace-"));
const file = join(workspace, "notes.md");
let client: Client;

beforeAll(async () => {
  client = await startClient();
  await client.page.addInitScript(() => {
    addEventListener("DOMContentLoaded", () => {
      window.asked = [];
      window.api.localExecutor.onRequestApproval((question) => {
        // A question that was already on its way comes again when a new page names its chat.
        const isKnown = window.asked.some(({ requestId }) => requestId === question.requestId);
        if (!isKnown) window.asked.push(question);
      });
    });
  });
  await client.page.reload();
  await signIn(client);
});

afterAll(() => client?.close());

/** Whether the computer waits for work. */
async function isPresent() {
  const last = (await requests({ path: "/v1/desktop/executor/poll" })).at(-1);
  return last !== undefined && last.status === undefined;
}

test("an agent's file is written after the user's word, through a reload and a new sign-in", async () => {
  const { page } = client;
  await page.evaluate(async (rootPath) => {
    const { localExecutor } = window.api;
    await localExecutor.setWorkspaceRoot({ sessionId: "ses01", rootPath });
    await localExecutor.setPermissionMode({ sessionId: "ses01", mode: "normal" });
  }, workspace);
  await expect.poll(isPresent).toBe(true);
  const args = { relativePath: "notes.md", content: "héllo" };
  const { requestId } = await dev<{ requestId: string }>({
    invoke: { tool: "desktop_workspace_write", args, sessionId: "ses01" },
  });
  const asked = () => page.evaluate(() => window.asked);
  await expect.poll(asked).toMatchObject([{ summary: "Write file (create): notes.md" }]);
  const [question] = await asked();

  await page.reload();
  await page.evaluate(() => window.api.localExecutor.setFocusedSession({ sessionId: "ses01" }));
  await expect.poll(asked).toEqual([question]);

  await dev({ revoke: "access" });
  expect(existsSync(file)).toBe(false);
  await page.evaluate(async () => {
    for (const { requestId } of window.asked) {
      await window.api.localExecutor.resolveApproval({ requestId, approved: true });
    }
  });
  const text = "path: notes.md\nmode: create\nbytesWritten: 6";
  await expect.poll(results).toContainEqual({ requestId, ok: true, text });
  expect(readFileSync(file, "utf8")).toBe("héllo");
  await expect.poll(isPresent).toBe(true);
});
