import { expect, test } from "vitest";
import { AnswerTransport, buildDesktopChatStreamRequestBody } from "./chatStream";
import { HeldUp } from "./silentAnswer";

const plainTurn = {
  messages: [],
  sessionId: null,
  attachmentIds: [],
  agentId: null,
  endpointId: null,
  mcpConnectionIds: [],
  hostId: null,
  workspaceRootLabel: null,
  permissionMode: "auto" as const,
  mcpTools: [],
  mcpReady: false,
  toolsManifest: null,
};

const sent = (turn: Partial<Parameters<typeof buildDesktopChatStreamRequestBody>[0]>) =>
  JSON.parse(JSON.stringify(buildDesktopChatStreamRequestBody({ ...plainTurn, ...turn })));

test("a turn says only what has a value", () => {
  expect(sent({})).toEqual({
    messages: [],
    clientPlatform: "electron",
    desktopLocal: {
      executorOnline: true,
      capabilities: ["workspace_list", "workspace_read", "workspace_write", "shell_run"],
      permissionMode: "auto",
    },
  });
});

test("a session has its agent already", () => {
  expect(sent({ agentId: "scout" })).toMatchObject({ agentId: "scout" });
  expect(sent({ agentId: "scout", sessionId: "ses01" })).not.toHaveProperty("agentId");
});

test("tools of local servers are offered although no server says that it is ready", () => {
  const mcpTools = [{ name: "desktop_mcp_notes__read", description: "", parameters: {} }];
  const { desktopLocal } = sent({ mcpTools });
  expect(desktopLocal.capabilities).toContain("mcp_host");
  expect(desktopLocal.mcpTools).toEqual(mcpTools);
});

async function piecesOf(...pieces: string[]) {
  const answer = new Response(pieces.map((piece) => `data: ${piece}\n\n`).join(""));
  const transport = new AnswerTransport({ fetch: async () => answer });
  const known: string[] = [];
  for await (const { type } of (await transport.reconnectToStream({ chatId: "c" })) ?? []) {
    known.push(type);
  }
  return known;
}

test("an answer goes on over what nobody here knows", async () => {
  const pieces = ['{"type":"start"}', '{"type":"progress"}', "keep-alive", '{"type":"finish"}'];
  expect(await piecesOf(...pieces)).toEqual(["start", "finish"]);
});

test("an answer that only its connection has ended goes on elsewhere", async () => {
  await expect(piecesOf('{"type":"start"}')).rejects.toThrow(HeldUp);
});
