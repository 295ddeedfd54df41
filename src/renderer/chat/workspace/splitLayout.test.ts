// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { readChat } from "@/renderer/client/chats/chatRecords";
import { beginMemberScope } from "@/renderer/client/session/memberScope";
import {
  type AgentSplitEdge,
  type AgentSplitLayoutNode,
  closePane,
  focusPane,
  getAgentSplitLayoutState,
  getFocusedSessionId,
  leadToSession,
  leaveSession,
  mergePaneInto,
  movePane,
  setFocusedPaneSession,
  setSplitRatio,
  splitPane,
} from "./splitLayout";

/** The layout by its sessions: "a|b" side by side, "a/b" one above the other. */
function drawn(node: AgentSplitLayoutNode = getAgentSplitLayoutState().layout): string {
  if (node.type === "leaf") return readChat(node.chatId).sessionId ?? "new";
  const [first, second] = node.children;
  return `(${drawn(first)}${node.direction === "horizontal" ? "|" : "/"}${drawn(second)})`;
}

const focusedPane = () => getAgentSplitLayoutState().focusedPaneId;

/** Splits the focused pane and gives the new pane's id. */
function open(sessionId: string | null, edge: AgentSplitEdge = "right") {
  expect(splitPane({ targetPaneId: focusedPane(), edge, sessionId })).toEqual({ ok: true });
  return focusedPane();
}

beforeEach(() => {
  beginMemberScope(null);
  setFocusedPaneSession("a");
});

test.each([
  ["left", "(b|a)"],
  ["right", "(a|b)"],
  ["top", "(b/a)"],
  ["bottom", "(a/b)"],
] as const)("a split at the %s puts the new pane there and focuses it", (edge, layout) => {
  open("b", edge);
  expect(drawn()).toBe(layout);
  expect(getFocusedSessionId()).toBe("b");
});

test("a seventh pane and a pane beside a missing one are refused", () => {
  for (const session of ["b", "c", "d", "e", "f"]) open(session);
  const full = getAgentSplitLayoutState();
  const seventh = splitPane({ targetPaneId: focusedPane(), edge: "left", sessionId: null });
  expect(seventh).toEqual({ ok: false, reason: "max-leaves" });
  const beside = splitPane({ targetPaneId: "pane-0", edge: "left", sessionId: null });
  expect(beside).toEqual({ ok: false, reason: "missing-pane" });
  expect(getAgentSplitLayoutState()).toBe(full);
});

test("a closed pane leaves its area to its neighbour and the focus to the first pane", () => {
  const a = focusedPane();
  const b = open("b");
  const c = open("c", "bottom");
  closePane(b);
  expect([drawn(), focusedPane()]).toEqual(["(a|c)", c]);
  closePane(c);
  expect([drawn(), focusedPane()]).toEqual(["a", a]);
  closePane(a);
  expect(drawn()).toBe("a");
});

test("a pane that is moved stays the same pane", () => {
  const a = focusedPane();
  const b = open("b");
  open("c", "bottom");
  const edge = "bottom";
  expect(movePane({ sourcePaneId: a, targetPaneId: b, edge })).toEqual({ ok: true });
  expect([drawn(), focusedPane()]).toEqual(["((b/a)/c)", a]);
  expect(movePane({ sourcePaneId: a, targetPaneId: a, edge })).toMatchObject({ ok: false });
});

test("a pane merged into another brings its session along, also none", () => {
  const a = focusedPane();
  const b = open("b");
  const fresh = open(null);
  mergePaneInto({ sourcePaneId: a, targetPaneId: a });
  mergePaneInto({ sourcePaneId: "pane-0", targetPaneId: a });
  expect(drawn()).toBe("(a|(b|new))");
  mergePaneInto({ sourcePaneId: b, targetPaneId: a });
  expect([drawn(), focusedPane()]).toEqual(["(b|new)", a]);
  mergePaneInto({ sourcePaneId: fresh, targetPaneId: a });
  expect(drawn()).toBe("new");
});

test("a session that is left goes from every pane", () => {
  open("b");
  open("a");
  leaveSession("a");
  expect(drawn()).toBe("(new|(b|new))");
});

test("whoever is led to a session finds it in the pane where it is open", () => {
  open("b");
  leadToSession("a");
  expect([getFocusedSessionId(), drawn()]).toEqual(["a", "(a|b)"]);
  leadToSession("c");
  expect([getFocusedSessionId(), drawn()]).toEqual(["c", "(c|b)"]);
});

test("a change leaves the other panes' nodes as they are", () => {
  const a = focusedPane();
  open("b");
  open("c", "bottom");
  const { layout } = getAgentSplitLayoutState();
  focusPane(a);
  setFocusedPaneSession("d");
  const changed = getAgentSplitLayoutState().layout;
  if (layout.type === "leaf" || changed.type === "leaf") throw new Error("not split");
  expect(drawn()).toBe("(d|(b/c))");
  expect(changed.children[1]).toBe(layout.children[1]);

  setSplitRatio(changed.id, 1.5);
  expect(getAgentSplitLayoutState().layout).toMatchObject({ ratio: 1 });
});

test("each organisation has panes of its own, which wait for the way back", () => {
  const inQingyu = { personId: "lin", organizationId: "qingyu" };
  beginMemberScope(inQingyu);
  setFocusedPaneSession("a");
  const panes = [focusedPane(), open("b")];
  beginMemberScope({ ...inQingyu, organizationId: "harbor" });
  expect(drawn()).toBe("new");
  expect(panes).not.toContain(focusedPane());
  beginMemberScope(inQingyu);
  expect(drawn()).toBe("(a|b)");
});
