// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { getAgentBootstrap } from "@/renderer/client/chats/agentBootstrap";
import { readChat } from "@/renderer/client/chats/chatRecords";
import { installTestHost } from "../../../../dev/testing/host";
import { loadAgent } from "./turnSettings";

const host = installTestHost();

test("a new chat begins with the agent that the service names for it, and with its connections", async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  await host.signIn("linyue");
  const greetings = [
    await getAgentBootstrap(),
    await getAgentBootstrap({ agentProfileId: "scout" }),
  ];
  const rules = greetings.map((greeting) => ({
    path: "/v1/agent/bootstrap",
    status: 200,
    body: { ...greeting, landingAgentId: "scout" },
  }));
  await host.dev({ rules });
  await loadAgent("new");
  const connectionIds = greetings[1]?.mcpConnectionIds;
  expect(connectionIds).not.toEqual(greetings[0]?.mcpConnectionIds);
  expect(readChat("new").agent).toMatchObject({ id: "scout", connectionIds });
});

test("an agent answers also while nobody can tell which models there are", async () => {
  await host.dev({ rules: [{ path: "/v1/model-endpoints", status: 500 }] });
  await expect(loadAgent("other")).rejects.toThrow("500");
  expect(readChat("other").agent).toMatchObject({ id: "assistant" });
});
