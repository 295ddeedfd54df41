// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { beforeEach, expect, test } from "vitest";
import type { ModelEndpoint } from "@/renderer/client/chats/agentBootstrap";
import { beginMemberScope } from "@/renderer/client/session/memberScope";
import {
  ComposerPaneIdProvider,
  clearPaneComposer,
  getPaneComposerStore,
  useAgentComposerStore,
} from "./composerSelections";

const model = (id: string, isDefault = false): ModelEndpoint => ({
  id,
  name: id,
  isDefault,
  provider: "test",
  modelName: id,
});

const left = getPaneComposerStore("left");
const right = getPaneComposerStore("right");

const drawn: string[] = [];

function Connections() {
  drawn.push(useAgentComposerStore().mcpConnectionIds.join());
  return null;
}

beforeEach(() => beginMemberScope(null));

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
  beginMemberScope({ personId: "lin", organizationId: "harbor" });
  const { modelOptions, selectedModelId, agentProfileId } = left;
  expect({ modelOptions, selectedModelId, agentProfileId }).toEqual({
    modelOptions: [],
    selectedModelId: null,
    agentProfileId: null,
  });
});

test("a component follows the pane it stands in, and no other", async () => {
  (globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;
  const root = createRoot(document.createElement("div"));
  await act(async () =>
    root.render(
      <ComposerPaneIdProvider value="left">
        <Connections />
      </ComposerPaneIdProvider>,
    ),
  );
  await act(async () => right.toggleMcpConnection("a"));
  await act(async () => left.toggleMcpConnection("b"));
  expect(drawn).toEqual(["", "b"]);
  await act(async () => root.unmount());
});
