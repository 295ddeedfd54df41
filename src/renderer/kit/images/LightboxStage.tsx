import {
  type PointerEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { cn } from "../classes";
import {
  applyLightboxWheelDelta,
  clampLightboxScale,
  computeLightboxBaseWidth,
  lightboxOverflowAxes,
  type Size,
  toggleLightboxScale,
} from "./zoom";

const NO_SIZE: Size = { width: 0, height: 0 };

/** A press that moves farther is a drag. */
const DRAG_THRESHOLD = 6;

type Stage = RefObject<HTMLDivElement | null>;

function useViewport(stage: Stage) {
  const [viewport, setViewport] = useState(NO_SIZE);
  useLayoutEffect(() => {
    const element = stage.current;
    if (!element) return;
    const measure = () => setViewport({ width: element.clientWidth, height: element.clientHeight });
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [stage]);
  return viewport;
}

/**
 * Keeps the point of the picture that is in the middle of the stage there while the picture grows
 * and shrinks. Answers what to do whenever the stage has been scrolled.
 */
function useKeptMiddle(stage: Stage, { width, height }: Size) {
  const middle = useRef<{ x: number; y: number }>(null);

  function remember() {
    const element = stage.current;
    if (!element) return;
    const share = (scrolled: number, visible: number, whole: number) =>
      (scrolled + visible / 2 - Math.max(0, visible - whole) / 2) / whole;
    // A picture that is not drawn yet begins at its start.
    middle.current = width
      ? {
          x: share(element.scrollLeft, element.clientWidth, width),
          y: share(element.scrollTop, element.clientHeight, height),
        }
      : null;
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another size moves the stage
  useLayoutEffect(() => {
    const element = stage.current;
    if (element && middle.current) {
      element.scrollLeft = middle.current.x * width - element.clientWidth / 2;
      element.scrollTop = middle.current.y * height - element.clientHeight / 2;
    }
    remember();
  }, [width, height]);
  return remember;
}

const fingerDistance = ([a, b]: TouchList) =>
  a && b ? Math.hypot(a.clientX - b.clientX, a.clientY - b.clientY) : 0;

/** Changes how much the picture is enlarged, starting from how much it is. */
export type Zoom = (change: (scale: number) => number) => void;

/** Zooms by the wheel and by two fingers, which would otherwise scroll and zoom the page. */
function useWheelAndPinch(stage: Stage, zoom: Zoom) {
  useEffect(() => {
    const element = stage.current;
    if (!element) return;
    const listening = new AbortController();
    // Only a listener that is not passive may keep the page from reacting.
    const options = { passive: false, signal: listening.signal };
    let distance = 0;

    const onWheel = (event: WheelEvent) => {
      event.preventDefault();
      zoom((scale) => applyLightboxWheelDelta(scale, event.deltaY));
    };
    const onFingers = (event: TouchEvent) => {
      const before = distance;
      distance = fingerDistance(event.touches);
      if (event.type !== "touchmove" || !before || !distance) return;
      event.preventDefault();
      const growth = distance / before;
      zoom((scale) => clampLightboxScale(scale * growth));
    };
    element.addEventListener("wheel", onWheel, options);
    for (const type of ["touchstart", "touchmove", "touchend", "touchcancel"] as const) {
      element.addEventListener(type, onFingers, options);
    }
    return () => listening.abort();
  }, [stage, zoom]);
}

/** Lets a mouse or a pen pull the picture through the stage. Answers whether the press did so. */
function useDrag(stage: Stage) {
  const press = useRef<{ x: number; y: number; left: number; top: number }>(null);
  const dragged = useRef(false);

  function onPointerDown(event: PointerEvent) {
    dragged.current = false;
    const element = stage.current;
    // Fingers scroll the stage by themselves.
    if (!element || event.pointerType === "touch" || event.button !== 0) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    const { scrollLeft: left, scrollTop: top } = element;
    press.current = { x: event.clientX, y: event.clientY, left, top };
  }

  function onPointerMove(event: PointerEvent) {
    if (!press.current) return;
    const x = event.clientX - press.current.x;
    const y = event.clientY - press.current.y;
    dragged.current ||= Math.hypot(x, y) > DRAG_THRESHOLD;
    stage.current?.scrollTo(press.current.left - x, press.current.top - y);
  }

  function onLostPointerCapture() {
    press.current = null;
  }

  return { dragged, handlers: { onPointerDown, onPointerMove, onLostPointerCapture } };
}

interface LightboxStageProps {
  stage: Stage;
  /** Undefined until it is known where to load the picture from. */
  address: string | undefined;
  alt: string;
  /** Undefined until the picture has loaded. */
  natural: Size | undefined;
  scale: number;
  zoom: Zoom;
  onLoad(natural: Size): void;
  onError(): void;
  /** The user has pressed beside the picture. */
  onPressBeside(): void;
}

/** The part of the viewer in which a picture is zoomed and moved about. */
export function LightboxStage(props: LightboxStageProps) {
  const { stage, natural, scale, zoom } = props;
  const viewport = useViewport(stage);
  const baseWidth = natural ? computeLightboxBaseWidth(natural, viewport) : 0;
  const width = baseWidth * scale;
  const height = natural && width ? (width * natural.height) / natural.width : 0;
  const rememberMiddle = useKeptMiddle(stage, { width, height });
  const { dragged, handlers } = useDrag(stage);
  useWheelAndPinch(stage, zoom);
  const { horizontal, vertical } = lightboxOverflowAxes({ width, height }, viewport);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape and a button do the same
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div
      ref={stage}
      onScroll={rememberMiddle}
      onClick={({ target, currentTarget }) => target === currentTarget && props.onPressBeside()}
      className="absolute inset-x-4 top-20 bottom-24 flex items-center-safe justify-center-safe overflow-auto [scrollbar-width:none] sm:inset-x-18"
    >
      {props.address !== undefined && (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the viewer has keys of its own
        <img
          key={props.address}
          src={props.address}
          alt={props.alt}
          draggable={false}
          decoding="async"
          style={natural && { width, height }}
          className={cn(
            "max-w-none shrink-0 select-none rounded-lg",
            !natural && "invisible absolute",
            horizontal || vertical ? "cursor-grab active:cursor-grabbing" : "cursor-zoom-in",
          )}
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) =>
            props.onLoad({ width: naturalWidth, height: naturalHeight })
          }
          onError={props.onError}
          onClick={() => {
            if (dragged.current) return;
            zoom((current) => toggleLightboxScale(current, natural?.width ?? 0, baseWidth));
          }}
          {...handlers}
        />
      )}
    </div>
  );
}
