import { type PointerEvent, useEffect, useState } from "react";
import { cn } from "@/renderer/kit/classes";
import { type Area, areaStyle, lengthIn } from "./paneAreas";
import {
  type AgentSplitBranch,
  clampSplitRatio,
  resetSplitRatio,
  SPLIT_RATIO_MAX,
  SPLIT_RATIO_MIN,
  setSplitRatio,
} from "./splitLayout";

interface SplitDividerProps {
  split: AgentSplitBranch;
  /** The share that the first side has got. */
  ratio: number;
  area: Area;
  /** The length that the two sides share. */
  room: Area["width"];
}

interface Drag {
  start: number;
  ratio: number;
  size: number;
}

const percent = (ratio: number) => Math.round(ratio * 100);

/** The gap between two parts of the workspace; dragged, it gives one of them more room. */
export function SplitDivider({ split, ratio, area, room }: SplitDividerProps) {
  const [drag, setDrag] = useState<Drag | null>(null);
  useEffect(() => {
    if (!drag) return;
    document.documentElement.dataset.resizing = "";
    return () => {
      delete document.documentElement.dataset.resizing;
    };
  }, [drag]);
  const isBeside = split.direction === "horizontal";
  const positionOf = ({ clientX, clientY }: PointerEvent) => (isBeside ? clientX : clientY);

  function begin(event: PointerEvent<HTMLElement>) {
    const workspace = event.currentTarget.parentElement;
    if (event.button !== 0 || !workspace) return;
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    const size = lengthIn(room, isBeside ? workspace.clientWidth : workspace.clientHeight);
    setDrag({ start: positionOf(event), ratio, size });
  }

  function move(event: PointerEvent) {
    if (!drag) return;
    const moved = (positionOf(event) - drag.start) / drag.size;
    setSplitRatio(split.id, clampSplitRatio(drag.ratio + moved));
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a separator that moves is no <hr>
    <div
      role="separator"
      tabIndex={0}
      aria-orientation={isBeside ? "vertical" : "horizontal"}
      aria-valuenow={percent(ratio)}
      aria-valuemin={percent(SPLIT_RATIO_MIN)}
      aria-valuemax={percent(SPLIT_RATIO_MAX)}
      style={areaStyle(area)}
      className={cn(
        "absolute touch-none after:absolute after:rounded-full after:transition-colors hover:after:bg-ring",
        isBeside
          ? "cursor-col-resize after:inset-x-0.5 after:inset-y-3"
          : "cursor-row-resize after:inset-x-3 after:inset-y-0.5",
        drag && "after:bg-ring",
      )}
      onPointerDown={begin}
      onPointerMove={move}
      onLostPointerCapture={() => setDrag(null)}
      onDoubleClick={() => resetSplitRatio(split.id)}
    />
  );
}
