import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { readStored, writeStored } from "@/renderer/kit/storage";

const SIDEBAR_COLLAPSED_STORAGE_KEY = "zavik.desktop.sidebarCollapsed";
const SIDEBAR_WIDTH_STORAGE_KEY = "zavik.desktop.sidebarWidth";
const SIDEBAR_WIDTH_DEFAULT_PX = 240;
export const SIDEBAR_WIDTH_MIN_PX = 180;
export const SIDEBAR_WIDTH_MAX_PX = 480;
const KEYBOARD_STEP_PX = 16;

/** The button that collapses and expands the sidebar. */
export const SIDEBAR_TOGGLE_ID = "sidebar-toggle";

export function useSidebarCollapsed() {
  const [collapsed, setState] = useState(
    () => readStored(SIDEBAR_COLLAPSED_STORAGE_KEY, (text) => text === "1") ?? false,
  );
  function setCollapsed(next: boolean) {
    flushSync(() => setState(next));
    writeStored(SIDEBAR_COLLAPSED_STORAGE_KEY, next ? "1" : "0");
    // What was pressed is gone or stands elsewhere now.
    document.getElementById(SIDEBAR_TOGGLE_ID)?.focus();
  }
  return { collapsed, setCollapsed, toggle: () => setCollapsed(!collapsed) };
}

function clampSidebarWidthPx(width: number) {
  if (!Number.isFinite(width)) return SIDEBAR_WIDTH_DEFAULT_PX;
  return Math.min(SIDEBAR_WIDTH_MAX_PX, Math.max(SIDEBAR_WIDTH_MIN_PX, Math.round(width)));
}

function readStoredWidth() {
  const parse = (text: string) => (text.trim() ? clampSidebarWidthPx(Number(text)) : undefined);
  return readStored(SIDEBAR_WIDTH_STORAGE_KEY, parse) ?? SIDEBAR_WIDTH_DEFAULT_PX;
}

interface Drag {
  pointerId: number;
  startX: number;
  startWidth: number;
}

/** The sidebar's width and the handlers of the handle on its edge. */
export function useSidebarWidth() {
  const [widthPx, setWidthPx] = useState(readStoredWidth);
  const [drag, setDrag] = useState<Drag | null>(null);
  const latestWidth = useRef(widthPx);

  function show(width: number) {
    latestWidth.current = clampSidebarWidthPx(width);
    setWidthPx(latestWidth.current);
  }

  function store() {
    writeStored(SIDEBAR_WIDTH_STORAGE_KEY, String(latestWidth.current));
  }

  // The pointer leaves the handle while it drags, so the whole window is listened to.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a drag begins and ends the listening
  useEffect(() => {
    if (!drag) return;
    const isOurs = (event: globalThis.PointerEvent) => event.pointerId === drag.pointerId;
    const move = (event: globalThis.PointerEvent) => {
      if (isOurs(event)) show(drag.startWidth + event.clientX - drag.startX);
    };
    const end = (event: globalThis.PointerEvent) => {
      if (!isOurs(event)) return;
      setDrag(null);
      store();
    };
    window.addEventListener("pointermove", move);
    window.addEventListener("pointerup", end);
    window.addEventListener("pointercancel", end);
    document.documentElement.dataset.resizing = "";
    return () => {
      window.removeEventListener("pointermove", move);
      window.removeEventListener("pointerup", end);
      window.removeEventListener("pointercancel", end);
      delete document.documentElement.dataset.resizing;
    };
  }, [drag]);

  function onResizePointerDown(event: PointerEvent) {
    if (event.button !== 0 || drag) return;
    event.preventDefault();
    event.stopPropagation();
    event.currentTarget.setPointerCapture(event.pointerId);
    setDrag({ pointerId: event.pointerId, startX: event.clientX, startWidth: widthPx });
  }

  function onResizeKeyDown(event: KeyboardEvent) {
    const widths: Record<string, number> = {
      ArrowLeft: widthPx - KEYBOARD_STEP_PX,
      ArrowRight: widthPx + KEYBOARD_STEP_PX,
      Home: SIDEBAR_WIDTH_MIN_PX,
      End: SIDEBAR_WIDTH_MAX_PX,
    };
    const width = widths[event.key];
    if (width === undefined) return;
    event.preventDefault();
    show(width);
    store();
  }

  return { widthPx, isResizing: drag !== null, onResizePointerDown, onResizeKeyDown };
}
