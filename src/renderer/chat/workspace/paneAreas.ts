import type { AgentSplitBranch, AgentSplitLayoutNode, AgentSplitLeaf } from "./splitLayout";

/** The gap between two panes, which the user can drag. */
const DIVIDER_PX = 6;

/** A length that grows with the workspace: a share of its size, and so many pixels. */
interface Length {
  share: number;
  px: number;
}

export interface Area {
  left: Length;
  top: Length;
  width: Length;
  height: Length;
}

interface PlacedPane {
  pane: AgentSplitLeaf;
  area: Area;
}

interface PlacedDivider {
  split: AgentSplitBranch;
  /** The share that the first part has got. */
  ratio: number;
  area: Area;
  /** What the split's two parts and the divider take together. */
  room: Length;
}

const nothing: Length = { share: 0, px: 0 };
const everything: Length = { share: 1, px: 0 };
const wholeWorkspace: Area = {
  left: nothing,
  top: nothing,
  width: everything,
  height: everything,
};

const plus = (a: Length, b: Length, times = 1): Length => ({
  share: a.share + times * b.share,
  px: a.px + times * b.px,
});

const times = ({ share, px }: Length, factor: number): Length => ({
  share: share * factor,
  px: px * factor,
});

/** Pixels of the whole workspace. */
export interface Size {
  width: number;
  height: number;
}

/** A pane this small has no room to give to the panes beside it. */
const LEAST_PX: Size = { width: 240, height: 240 };

/** The number of panes in the longest row, or in the highest stack. */
function countAlong(node: AgentSplitLayoutNode, direction: AgentSplitBranch["direction"]): number {
  if (node.type === "leaf") return 1;
  const [first, second] = node.children;
  const counts = [countAlong(first, direction), countAlong(second, direction)] as const;
  return node.direction === direction ? counts[0] + counts[1] : Math.max(...counts);
}

/** The split's ratio, as far as it squeezes no pane while others have room to spare. */
function fittingRatio(
  { ratio, direction, children }: AgentSplitBranch,
  room: number,
  least: number,
) {
  const [first, second] = [countAlong(children[0], direction), countAlong(children[1], direction)];
  const pane = Math.min(least + DIVIDER_PX, (room + DIVIDER_PX) / (first + second));
  const leastShare = (count: number) => (count * pane - DIVIDER_PX) / (room - DIVIDER_PX);
  return Math.min(1 - leastShare(second), Math.max(leastShare(first), ratio));
}

/**
 * Where each pane and each divider stands. They are drawn side by side in one flat list, so that a
 * pane stays the same element however the layout around it changes.
 */
export function placeLayout(
  node: AgentSplitLayoutNode,
  workspace: Size,
  area = wholeWorkspace,
): { panes: PlacedPane[]; dividers: PlacedDivider[] } {
  if (node.type === "leaf") return { panes: [{ pane: node, area }], dividers: [] };

  const [start, size] =
    node.direction === "horizontal" ? (["left", "width"] as const) : (["top", "height"] as const);
  const gap: Length = { share: 0, px: DIVIDER_PX };
  const room = area[size];
  const ratio = fittingRatio(node, lengthIn(room, workspace[size]), LEAST_PX[size]);
  const first = times(plus(room, gap, -1), ratio);
  const afterFirst = plus(area[start], first);
  const second = plus(plus(room, gap, -1), first, -1);

  const parts = [
    placeLayout(node.children[0], workspace, { ...area, [size]: first }),
    placeLayout(node.children[1], workspace, {
      ...area,
      [start]: plus(afterFirst, gap),
      [size]: second,
    }),
  ];
  const divider = { split: node, ratio, room, area: { ...area, [start]: afterFirst, [size]: gap } };
  return {
    panes: parts.flatMap(({ panes }) => panes),
    dividers: [divider, ...parts.flatMap(({ dividers }) => dividers)],
  };
}

export const lengthIn = ({ share, px }: Length, workspace: number) => share * workspace + px;

const css = ({ share, px }: Length) => `calc(${share * 100}% + ${px}px)`;

export const areaStyle = ({ left, top, width, height }: Area) => ({
  left: css(left),
  top: css(top),
  width: css(width),
  height: css(height),
});
