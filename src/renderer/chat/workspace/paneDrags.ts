import type { DragEvent } from "react";
import type { AgentSplitEdge } from "./splitLayout";

const ZAVIK_AGENT_PANE_MIME = "application/x-zavik-agent-pane";
const ZAVIK_AGENT_SESSION_MIME = "application/x-zavik-agent-session";

export type DropZone = AgentSplitEdge | "center";

/** The outer thirds of a pane take what is dropped as a neighbour. */
const EDGE_RATIO = 1 / 3;

/** Where in a pane something is dropped. In the corners the sides win. */
export function hitTestDropZone(pane: DOMRect, x: number, y: number): DropZone {
  const across = (x - pane.left) / pane.width;
  const down = (y - pane.top) / pane.height;
  if (across < EDGE_RATIO) return "left";
  if (across > 1 - EDGE_RATIO) return "right";
  if (down < EDGE_RATIO) return "top";
  return down > 1 - EDGE_RATIO ? "bottom" : "center";
}

export function writePaneDrag(data: DataTransfer, paneId: string) {
  data.setData(ZAVIK_AGENT_PANE_MIME, JSON.stringify({ paneId }));
  data.effectAllowed = "move";
}

function readField(data: DataTransfer, type: string, field: string): string | null {
  try {
    const value = JSON.parse(data.getData(type))?.[field];
    return typeof value === "string" ? value : null;
  } catch {
    return null;
  }
}

export const readPaneDragPayload = (data: DataTransfer) =>
  readField(data, ZAVIK_AGENT_PANE_MIME, "paneId");

export const readSessionDragPayload = (data: DataTransfer) =>
  readField(data, ZAVIK_AGENT_SESSION_MIME, "sessionId");

/** Other drags, such as files for the composer, are none of the workspace's business. */
export const hasAcceptedDrag = ({ dataTransfer: { types } }: DragEvent) =>
  types.includes(ZAVIK_AGENT_PANE_MIME) || types.includes(ZAVIK_AGENT_SESSION_MIME);

export const resolveDropEffect = ({ types }: DataTransfer) =>
  types.includes(ZAVIK_AGENT_SESSION_MIME) ? "copy" : "move";
