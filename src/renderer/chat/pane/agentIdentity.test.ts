import { expect, test } from "vitest";
import type { AgentBootstrap, QuickSwitchAgent } from "@/renderer/client/chats/agentBootstrap";
import {
  resolveDesktopAgentEmptyGreeting,
  resolveDesktopAgentWelcomeForId,
  resolveDesktopEffectiveAgentId,
  resolveDesktopRecentOtherAgents,
} from "./agentIdentity";

const agent = (id: string): QuickSwitchAgent => ({
  id,
  name: id.toUpperCase(),
  slug: id,
  avatarUrl: null,
  kind: "AGENT",
  visibilityScope: "ORG",
  localCli: null,
});

const bootstrap: AgentBootstrap = {
  landingAgentId: undefined,
  organizationName: undefined,
  session: null,
  defaultAssistantAgentId: "assistant",
  welcomeForAgentId: "scout",
  agentWelcome: { name: "Scout", welcomeMessage: "Ask me about the market." },
  defaultAssistantWelcome: { name: "Assistant" },
  quickSwitchAgents: ["assistant", "scout", "a", "b", "c", "d"].map(agent),
  recentSessionAgentRows: ["scout", "gone", "a", "a", "b", "c", "d"].map((agentId) => ({
    agentId,
  })),
  mcpConnectionIds: [],
};

test.each([
  ["scout", "a", "scout"],
  [null, "a", "a"],
  [null, null, "assistant"],
])("a session of %s, with %s chosen, is answered by %s", (sessionAgentId, agentProfileId, id) => {
  expect(resolveDesktopEffectiveAgentId({ bootstrap, agentProfileId, sessionAgentId })).toBe(id);
});

test.each(["", undefined])("a new chat is nobody's where the default assistant is %j", (id) => {
  const pane = { agentProfileId: null, sessionAgentId: null };
  const nobody = { ...bootstrap, defaultAssistantAgentId: id };
  expect(resolveDesktopEffectiveAgentId({ bootstrap: nobody, ...pane })).toBeNull();
});

test("each agent greets in its own name, the default assistant for its organisation", () => {
  const greet = (agentId: string, organizationName?: string) =>
    resolveDesktopAgentEmptyGreeting(resolveDesktopAgentWelcomeForId(bootstrap, agentId), {
      organizationName,
      isDefaultAssistant: agentId === "assistant",
      fallback: "",
    });
  expect(["scout", "a", "assistant", "gone"].map((id) => greet(id))).toEqual([
    "你好，我是 Scout",
    "你好，我是 A",
    "你好，我是Assistant",
    "你好，我是 Assistant",
  ]);
  expect(greet("assistant", "青屿科技")).toBe("你好，我是青屿科技的默认助手");
});

test("three other agents are offered, those of the latest chats, each once", () => {
  const offered = resolveDesktopRecentOtherAgents(bootstrap, "scout").map(({ id }) => id);
  expect(offered).toEqual(["a", "b", "c"]);
});
