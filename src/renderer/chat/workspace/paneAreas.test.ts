import { expect, test } from "vitest";
import { lengthIn, placeLayout } from "./paneAreas";
import type { AgentSplitLayoutNode } from "./splitLayout";

const leaf = (paneId: string): AgentSplitLayoutNode => ({ type: "leaf", paneId, chatId: "new" });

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
  const { panes, dividers } = placeLayout(layout, { width: 1006, height: 606 });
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

test("panes share a row evenly once their ratios would squeeze some of them", () => {
  const row = (...panes: string[]): AgentSplitLayoutNode => {
    const [first = "", ...others] = panes;
    if (others.length === 0) return leaf(first);
    const children: [AgentSplitLayoutNode, AgentSplitLayoutNode] = [leaf(first), row(...others)];
    return { type: "split", id: first, direction: "horizontal", ratio: 0.5, children };
  };
  const widths = (width: number) =>
    placeLayout(row("a", "b", "c", "d"), { width, height: 600 }).panes.map(({ area }) =>
      Math.round(lengthIn(area.width, width)),
    );
  expect(widths(2406)).toEqual([1200, 597, 296, 296]);
  expect(widths(1206)).toEqual([468, 240, 240, 240]);
  expect(widths(818)).toEqual([200, 200, 200, 200]);
});
