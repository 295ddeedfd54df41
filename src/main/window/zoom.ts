import type { Input } from "electron";

export type ZoomAction = "in" | "out" | "reset";

const ZOOM_LEVEL_STEP = 0.5;
const ZOOM_LEVEL_MIN = -3;
const ZOOM_LEVEL_MAX = 5;

type Key = Pick<Input, "type" | "code" | "control" | "meta" | "alt" | "shift">;

/** What a key asks of the zoom, judged by its place on the keyboard, whatever the layout. */
export function zoomShortcutAction(key: Key): ZoomAction | null {
  if (key.type !== "keyDown" || key.alt || !(key.control || key.meta)) return null;
  switch (key.code) {
    case "Minus":
    case "NumpadSubtract":
      return "out";
    case "Equal":
    case "NumpadAdd":
      return "in";
    case "Digit0":
    case "Numpad0":
      return key.shift ? null : "reset";
    default:
      return null;
  }
}

export function nextZoomLevel(level: number, action: ZoomAction): number {
  if (action === "reset") return 0;
  return action === "in"
    ? Math.min(level + ZOOM_LEVEL_STEP, ZOOM_LEVEL_MAX)
    : Math.max(level - ZOOM_LEVEL_STEP, ZOOM_LEVEL_MIN);
}
