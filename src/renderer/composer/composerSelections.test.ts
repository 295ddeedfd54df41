import { expect, test } from "vitest";
import type { McpConnection, ModelEndpoint } from "@/renderer/client/chats/agentBootstrap";
import { selectionsOf } from "./composerSelections";

const modelOptions = ["a", "b"].map((id) => ({ id, isDefault: id === "b" }) as ModelEndpoint);
const mcpConnections = ["git", "wiki", "core"].map(
  (id) => ({ id, enabled: true, isBuiltin: id === "core" }) as McpConnection,
);
const catalog = { modelOptions, mcpConnections };
const agent = { id: "scout", connectionIds: ["wiki", "gone", "core"] };
const nothing = { agent, modelId: null, connectionIds: null };

test.each([
  ["what the agent brings", nothing, ["wiki"]],
  ["the user's own choice", { ...nothing, connectionIds: ["git", "gone"] }, ["git"]],
  ["none, when the user has taken all away", { ...nothing, connectionIds: [] }, []],
  ["none of an agent that is not known yet", { ...nothing, agent: null }, []],
])("connections: %s", (_name, chat, connectionIds) => {
  expect(selectionsOf(chat, catalog).connectionIds).toEqual(connectionIds);
});

test("the model is the chosen one, else the default, else the first", () => {
  expect(selectionsOf({ ...nothing, modelId: "a" }, catalog).modelId).toBe("a");
  expect(selectionsOf(nothing, catalog).modelId).toBe("b");
  const others = modelOptions.slice(0, 1);
  expect(selectionsOf(nothing, { ...catalog, modelOptions: others }).modelId).toBe("a");
});
