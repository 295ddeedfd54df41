import { type KeyboardEvent, type PointerEvent, useEffect, useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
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

const getDividerMessages = messageTable({ resize: "调整分屏大小" }, { resize: "Resize panes" });

/** How far a press of an arrow key goes. */
const KEYBOARD_STEP = 0.05;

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

  function moveByKey(event: KeyboardEvent) {
    const ratios: Record<string, number> = {
      [isBeside ? "ArrowLeft" : "ArrowUp"]: ratio - KEYBOARD_STEP,
      [isBeside ? "ArrowRight" : "ArrowDown"]: ratio + KEYBOARD_STEP,
      Home: SPLIT_RATIO_MIN,
      End: SPLIT_RATIO_MAX,
    };
    const next = ratios[event.key];
    if (next === undefined) return;
    event.preventDefault();
    setSplitRatio(split.id, clampSplitRatio(next));
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a separator that moves is no <hr>
    <div
      role="separator"
      tabIndex={0}
      aria-label={getDividerMessages(useLocale().locale).resize}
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
      onKeyDown={moveByKey}
      onPointerDown={begin}
      onPointerMove={move}
      onLostPointerCapture={() => setDrag(null)}
      onDoubleClick={() => resetSplitRatio(split.id)}
    />
  );
}
