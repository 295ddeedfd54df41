import {
  chatOfSession,
  chats,
  leaveUnbegun,
  readChat,
  sessionOf,
  unbegunChat,
  useChat,
} from "@/renderer/client/chats/chatRecords";
import { firstChatId } from "@/renderer/client/chats/firstChat";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";

/** One chat pane. What belongs to its chat is kept with that. */
export interface AgentSplitLeaf {
  type: "leaf";
  paneId: string;
  chatId: string;
}

/** Two areas side by side ("horizontal") or one above the other ("vertical"). */
export interface AgentSplitBranch {
  type: "split";
  id: string;
  direction: "horizontal" | "vertical";
  /** The first child's share of the area, from 0 to 1. */
  ratio: number;
  children: [AgentSplitLayoutNode, AgentSplitLayoutNode];
}

/**
 * How the chat panes share the agent screen. Nodes are never changed in place: a change makes a new
 * root and keeps every subtree that it does not touch.
 */
export type AgentSplitLayoutNode = AgentSplitLeaf | AgentSplitBranch;

export type AgentSplitEdge = "left" | "right" | "top" | "bottom";

export type SplitPaneResult = { ok: true } | { ok: false; reason: "missing-pane" | "max-leaves" };

interface AgentSplitLayoutState {
  layout: AgentSplitLayoutNode;
  focusedPaneId: string;
}

export const AGENT_SPLIT_MAX_LEAVES = 6;

/** How far a divider can be dragged. */
export const SPLIT_RATIO_MIN = 0.15;
export const SPLIT_RATIO_MAX = 0.85;

export function clampSplitRatio(ratio: number) {
  return Math.min(SPLIT_RATIO_MAX, Math.max(SPLIT_RATIO_MIN, ratio));
}

let lastId = 0;

function createId() {
  lastId += 1;
  return `pane-${lastId}`;
}

function createLeaf(chatId: string): AgentSplitLeaf {
  return { type: "leaf", paneId: createId(), chatId };
}

const leavesOf = (node: AgentSplitLayoutNode): AgentSplitLeaf[] =>
  node.type === "leaf" ? [node] : node.children.flatMap(leavesOf);

export const countLeaves = (node: AgentSplitLayoutNode) => leavesOf(node).length;

export function findLeaf(node: AgentSplitLayoutNode, paneId: string): AgentSplitLeaf | null {
  if (node.type === "leaf") return node.paneId === paneId ? node : null;
  return findLeaf(node.children[0], paneId) ?? findLeaf(node.children[1], paneId);
}

/** The pane at the top left. */
function getFirstLeaf(node: AgentSplitLayoutNode): AgentSplitLeaf {
  return node.type === "leaf" ? node : getFirstLeaf(node.children[0]);
}

/** Puts something else in the place of the accepted nodes. */
function replaceNodeInTree(
  node: AgentSplitLayoutNode,
  accepts: (node: AgentSplitLayoutNode) => boolean,
  replace: (node: AgentSplitLayoutNode) => AgentSplitLayoutNode,
): AgentSplitLayoutNode {
  if (accepts(node)) return replace(node);
  if (node.type === "leaf") return node;
  const [first, second] = node.children;
  const children: AgentSplitBranch["children"] = [
    replaceNodeInTree(first, accepts, replace),
    replaceNodeInTree(second, accepts, replace),
  ];
  const untouched = children[0] === first && children[1] === second;
  return untouched ? node : { ...node, children };
}

const isPane = (paneId: string) => (node: AgentSplitLayoutNode) =>
  node.type === "leaf" && node.paneId === paneId;

function updateSplitRatio(node: AgentSplitLayoutNode, splitId: string, ratio: number) {
  const isSplit = (candidate: AgentSplitLayoutNode) =>
    candidate.type === "split" && candidate.id === splitId;
  return replaceNodeInTree(node, isSplit, (split) => ({ ...split, ratio }));
}

/** Takes a pane away; its neighbour gets the whole area. Null when it was the only one. */
function removeLeaf(node: AgentSplitLayoutNode, paneId: string): AgentSplitLayoutNode | null {
  if (node.type === "leaf") return node.paneId === paneId ? null : node;
  const [first, second] = node.children;
  const remainingFirst = removeLeaf(first, paneId);
  const remainingSecond = removeLeaf(second, paneId);
  if (!remainingFirst) return second;
  if (!remainingSecond) return first;
  const untouched = remainingFirst === first && remainingSecond === second;
  return untouched ? node : { ...node, children: [remainingFirst, remainingSecond] };
}

/** The target pane and a new one beside it, half of the area each. */
function buildSplitFromEdge(
  edge: AgentSplitEdge,
  target: AgentSplitLeaf,
  added: AgentSplitLeaf,
): AgentSplitBranch {
  return {
    type: "split",
    id: createId(),
    direction: edge === "left" || edge === "right" ? "horizontal" : "vertical",
    ratio: 0.5,
    children: edge === "left" || edge === "top" ? [added, target] : [target, added],
  };
}

const operations = {
  focusPane,
  setFocusedPaneSession,
  splitPane,
  movePane,
  replacePaneSession,
  mergePaneInto,
  closePane,
  setSplitRatio,
  resetSplitRatio,
};

const store = createOwnedStore<AgentSplitLayoutState & typeof operations>(() => {
  const layout = createLeaf(firstChatId());
  return { layout, focusedPaneId: layout.paneId, ...operations };
});

export const getAgentSplitLayoutState = store.get;
export const useAgentSplitLayout = store.use;

const focusedChat = ({ layout, focusedPaneId }: AgentSplitLayoutState) =>
  (findLeaf(layout, focusedPaneId) ?? getFirstLeaf(layout)).chatId;

export const useFocusedChatId = () => store.use(focusedChat);
export const useFocusedSessionId = () => useChat(useFocusedChatId(), sessionOf);
export const getFocusedSessionId = () => sessionOf(readChat(focusedChat(store.get())));

function setLayout(layout: AgentSplitLayoutNode, focusedPaneId = store.get().focusedPaneId) {
  store.set((state) => ({ ...state, layout, focusedPaneId }));
}

export function focusPane(paneId: string) {
  const { layout, focusedPaneId } = store.get();
  if (focusedPaneId !== paneId && findLeaf(layout, paneId)) setLayout(layout, paneId);
}

/** Whatever a pane comes to show, it is by this. */
export function showChat(chatId: string, isMeant: (pane: AgentSplitLeaf) => boolean) {
  const { layout } = store.get();
  const accepts = (node: AgentSplitLayoutNode) => node.type === "leaf" && isMeant(node);
  setLayout(replaceNodeInTree(layout, accepts, (pane) => ({ ...pane, chatId })));
}

const shownChatIds = () => leavesOf(store.get().layout).map(({ chatId }) => chatId);

/** Without a session, the pane shows a chat that has not begun. Answers the chat. */
export function replacePaneSession(target: {
  targetPaneId: string;
  sessionId: string | null;
  /** Who is to answer in the chat that has not begun. */
  agentId?: string | null;
}) {
  const { targetPaneId, sessionId, agentId } = target;
  const current = findLeaf(store.get().layout, targetPaneId)?.chatId;
  const chatId = sessionId
    ? chatOfSession(sessionId)
    : unbegunChat(current, shownChatIds(), agentId);
  if (chatId !== current) showChat(chatId, ({ paneId }) => paneId === targetPaneId);
  return chatId;
}

export function setFocusedPaneSession(sessionId: string | null) {
  replacePaneSession({ targetPaneId: store.get().focusedPaneId, sessionId });
}

const shownSessionIds = () => shownChatIds().map((id) => readChat(id).sessionId);

/** Each drawing has a list of its own, so its parts are compared. */
export function useShownSessionIds() {
  store.use();
  return chats.use(() => shownSessionIds().join(" ")).split(" ");
}

/** Whoever is led to a session finds it in the pane where it is open, else in the focused one. */
export function leadToSession(sessionId: string | null) {
  const panes = leavesOf(store.get().layout);
  const open = panes.find(({ chatId }) => readChat(chatId).sessionId === sessionId);
  if (sessionId && open) focusPane(open.paneId);
  else setFocusedPaneSession(sessionId);
}

/** Every pane with this session begins a new chat. */
export function leaveSession(sessionId: string) {
  for (const pane of leavesOf(store.get().layout)) {
    if (readChat(pane.chatId).sessionId === sessionId) {
      replacePaneSession({ targetPaneId: pane.paneId, sessionId: null });
    }
  }
}

/** Puts a new pane at an edge of the target and focuses it. */
export function splitPane(split: {
  targetPaneId: string;
  edge: AgentSplitEdge;
  sessionId: string | null;
}): SplitPaneResult {
  const { layout } = store.get();
  const target = findLeaf(layout, split.targetPaneId);
  if (!target) return { ok: false, reason: "missing-pane" };
  if (countLeaves(layout) >= AGENT_SPLIT_MAX_LEAVES) return { ok: false, reason: "max-leaves" };

  const chatId = split.sessionId ? chatOfSession(split.sessionId) : crypto.randomUUID();
  return placeBeside(layout, target, split.edge, createLeaf(chatId));
}

function placeBeside(
  layout: AgentSplitLayoutNode,
  target: AgentSplitLeaf,
  edge: AgentSplitEdge,
  pane: AgentSplitLeaf,
): SplitPaneResult {
  const pair = buildSplitFromEdge(edge, target, pane);
  setLayout(
    replaceNodeInTree(layout, isPane(target.paneId), () => pair),
    pane.paneId,
  );
  return { ok: true };
}

/** Takes a pane, with all that belongs to it, to an edge of another one. */
export function movePane(move: {
  sourcePaneId: string;
  targetPaneId: string;
  edge: AgentSplitEdge;
}): SplitPaneResult {
  const { layout } = store.get();
  const source = findLeaf(layout, move.sourcePaneId);
  const remaining = removeLeaf(layout, move.sourcePaneId);
  const target = remaining && findLeaf(remaining, move.targetPaneId);
  if (!source || !target) return { ok: false, reason: "missing-pane" };
  if (countLeaves(layout) >= AGENT_SPLIT_MAX_LEAVES) return { ok: false, reason: "max-leaves" };
  return placeBeside(remaining, target, move.edge, source);
}

/** The target takes over the source's chat and the source goes. */
export function mergePaneInto(merge: { sourcePaneId: string; targetPaneId: string }) {
  const { sourcePaneId, targetPaneId } = merge;
  const { layout } = store.get();
  const source = findLeaf(layout, sourcePaneId);
  if (sourcePaneId === targetPaneId || !source || !findLeaf(layout, targetPaneId)) return;

  showChat(source.chatId, ({ paneId }) => paneId === targetPaneId);
  setLayout(removeLeaf(store.get().layout, sourcePaneId) ?? layout, targetPaneId);
}

/** The last pane stays. */
export function closePane(paneId: string) {
  const { layout, focusedPaneId } = store.get();
  const remaining = removeLeaf(layout, paneId);
  if (!remaining || remaining === layout) return;
  const closed = findLeaf(layout, paneId);
  if (closed) leaveUnbegun(closed.chatId);
  const focused = findLeaf(remaining, focusedPaneId) ?? getFirstLeaf(remaining);
  setLayout(remaining, focused.paneId);
}

export function setSplitRatio(splitId: string, ratio: number) {
  const share = Math.min(1, Math.max(0, ratio));
  setLayout(updateSplitRatio(store.get().layout, splitId, share));
}

export function resetSplitRatio(splitId: string) {
  setSplitRatio(splitId, 0.5);
}
