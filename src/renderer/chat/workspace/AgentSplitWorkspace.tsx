import {
  type DragEvent,
  type ReactNode,
  type RefObject,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { cn } from "@/renderer/kit/classes";
import { type Area, areaStyle, placeLayout, type Size } from "./paneAreas";
import {
  type DropZone,
  hasAcceptedDrag,
  hitTestDropZone,
  readPaneDragPayload,
  readSessionDragPayload,
  resolveDropEffect,
} from "./paneDrags";
import { dropPane, dropSession } from "./paneDrops";
import { SplitDivider } from "./SplitDivider";
import { type AgentSplitLeaf, focusPane, useAgentSplitLayout } from "./splitLayout";

const previews: Record<DropZone, string> = {
  left: "inset-y-0 left-0 w-1/2",
  right: "inset-y-0 right-0 w-1/2",
  top: "inset-x-0 top-0 h-1/2",
  bottom: "inset-x-0 bottom-0 h-1/2",
  center: "inset-0",
};

const zoneOf = ({ currentTarget, clientX, clientY }: DragEvent) =>
  hitTestDropZone(currentTarget.getBoundingClientRect(), clientX, clientY);

interface LeafPaneProps {
  paneId: string;
  area: Area;
  /** One of several panes, and the one in use. */
  isMarked: boolean;
  children: ReactNode;
}

/** The sheet of one pane, which takes other panes and sessions that are dragged onto it. */
function LeafPane({ paneId, area, isMarked, children }: LeafPaneProps) {
  const [zone, setZone] = useState<DropZone | null>(null);

  function drop(event: DragEvent) {
    if (!hasAcceptedDrag(event)) return;
    event.preventDefault();
    event.stopPropagation();
    setZone(null);
    const sessionId = readSessionDragPayload(event.dataTransfer);
    const sourcePaneId = readPaneDragPayload(event.dataTransfer);
    if (sessionId) dropSession(sessionId, paneId, zoneOf(event));
    else if (sourcePaneId) dropPane(sourcePaneId, paneId, zoneOf(event));
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard comes by the controls inside
    <div
      style={areaStyle(area)}
      className={cn(
        "@container absolute flex flex-col overflow-hidden rounded-sheet bg-background shadow-sheet",
        isMarked && "outline outline-primary/38",
      )}
      onPointerDown={() => focusPane(paneId)}
      onDragOverCapture={(event) => {
        if (!hasAcceptedDrag(event)) return;
        event.preventDefault();
        event.stopPropagation();
        event.dataTransfer.dropEffect = resolveDropEffect(event.dataTransfer);
        setZone(zoneOf(event));
      }}
      onDragLeave={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget as Node | null)) setZone(null);
      }}
      onDropCapture={drop}
    >
      {children}
      {zone && (
        <div
          aria-hidden
          className={cn(
            "pointer-events-none absolute z-2 rounded-sheet bg-primary/10 outline outline-primary/38 transition-all",
            previews[zone],
          )}
        />
      )}
    </div>
  );
}

function useSize(element: RefObject<HTMLElement | null>) {
  const [size, setSize] = useState<Size>({ width: innerWidth, height: innerHeight });
  useLayoutEffect(() => {
    const { current } = element;
    if (!current) return;
    const measure = () => setSize({ width: current.clientWidth, height: current.clientHeight });
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(current);
    return () => observer.disconnect();
  }, [element]);
  return size;
}

interface AgentSplitWorkspaceProps {
  renderLeaf(leaf: { pane: AgentSplitLeaf; isFocused: boolean }): ReactNode;
}

/** The panes of the agent screen, and the dividers between them. */
export function AgentSplitWorkspace({ renderLeaf }: AgentSplitWorkspaceProps) {
  const { layout, focusedPaneId } = useAgentSplitLayout();
  const workspace = useRef<HTMLDivElement>(null);
  const { panes, dividers } = placeLayout(layout, useSize(workspace));
  return (
    <div
      ref={workspace}
      // Whoever closes a pane goes on in the one that is in use then.
      data-next-focus="[data-focused=true] textarea[name=draft]"
      className="relative min-h-0 flex-1"
    >
      {panes.map(({ pane, area }) => {
        const { paneId } = pane;
        const isFocused = paneId === focusedPaneId;
        return (
          <LeafPane
            key={paneId}
            paneId={paneId}
            area={area}
            isMarked={isFocused && panes.length > 1}
          >
            {renderLeaf({ pane, isFocused })}
          </LeafPane>
        );
      })}
      {dividers.map(({ split, ...place }) => (
        <SplitDivider key={split.id} split={split} {...place} />
      ))}
    </div>
  );
}
