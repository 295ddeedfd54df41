import { beforeEach, expect, test } from "vitest";
import type { ModelEndpoint } from "./agentBootstrap";
import {
  clearAllPaneComposers,
  clearPaneComposer,
  getPaneComposerStore,
} from "./composerSelections";
import { notifyDesktopOrganizationSwitch } from "./organizations";

const model = (id: string, isDefault = false): ModelEndpoint => ({
  id,
  name: id,
  isDefault,
  provider: "test",
  modelName: id,
});

const left = getPaneComposerStore("left");
const right = getPaneComposerStore("right");

beforeEach(clearAllPaneComposers);

test("a pane without a model takes the default one, else the first, and keeps its choice", () => {
  left.setModelOptions([model("a"), model("b", true)]);
  expect([left.selectedModelId, right.selectedModelId]).toEqual(["b", null]);
  right.setModelOptions([model("c"), model("d")]);
  left.setModelOptions(right.modelOptions);
  expect([left.selectedModelId, right.selectedModelId]).toEqual(["b", "c"]);
});

test("connections are switched for one pane only, the latest one last", () => {
  left.setMcpConnectionIds(["a", "b"]);
  left.toggleMcpConnection("a");
  left.toggleMcpConnection("a");
  right.toggleMcpConnection("c");
  expect([left.mcpConnectionIds, right.mcpConnectionIds]).toEqual([["b", "a"], ["c"]]);
  clearPaneComposer("left");
  expect([left.mcpConnectionIds, right.mcpConnectionIds]).toEqual([[], ["c"]]);
});

test("an organisation switch leaves neither choices nor what there was to choose from", () => {
  left.setModelOptions([model("a")]);
  left.setAgentProfileId("mo");
  notifyDesktopOrganizationSwitch("harbor");
  const { modelOptions, selectedModelId, agentProfileId } = left;
  expect({ modelOptions, selectedModelId, agentProfileId }).toEqual({
    modelOptions: [],
    selectedModelId: null,
    agentProfileId: null,
  });
});
