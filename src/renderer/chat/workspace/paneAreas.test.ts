import { expect, test } from "vitest";
import type { AgentSplitLayoutNode } from "@/renderer/client/splitLayout";
import { lengthIn, placeLayout } from "./paneAreas";

const leaf = (paneId: string): AgentSplitLayoutNode => ({ type: "leaf", paneId, sessionId: null });

test("panes and dividers fill the workspace without a gap, in the order in which they are read", () => {
  const layout: AgentSplitLayoutNode = {
    type: "split",
    id: "side",
    direction: "horizontal",
    ratio: 0.25,
    children: [
      leaf("a"),
      {
        type: "split",
        id: "stack",
        direction: "vertical",
        ratio: 0.5,
        children: [leaf("b"), leaf("c")],
      },
    ],
  };
  const { panes, dividers } = placeLayout(layout);
  const places = [
    ...panes.map(({ pane, area }) => [pane.paneId, area] as const),
    ...dividers.map(({ split, area }) => [split.id, area] as const),
  ].map(([id, { left, top, width, height }]) => [
    id,
    ...[left, width].map((length) => lengthIn(length, 1006)),
    ...[top, height].map((length) => lengthIn(length, 606)),
  ]);
  expect(places).toEqual([
    ["a", 0, 250, 0, 606],
    ["b", 256, 750, 0, 300],
    ["c", 256, 750, 306, 300],
    ["side", 250, 6, 0, 606],
    ["stack", 256, 750, 300, 6],
  ]);
  expect(dividers.map(({ room }) => lengthIn(room, 1006))).toEqual([1006, 1006]);
});
