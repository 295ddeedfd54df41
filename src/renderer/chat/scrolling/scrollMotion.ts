import { isMotionReduced } from "@/renderer/kit/motion";

interface Duration {
  base: number;
  perRoot: number;
  min: number;
  max: number;
}

const toEnd: Duration = { base: 300, perRoot: 16, min: 380, max: 920 };
const lift: Duration = { base: 260, perRoot: 14, min: 360, max: 820 };

/** Milliseconds for so many pixels: long ways go faster. */
function durationOf({ base, perRoot, min, max }: Duration, distance: number) {
  return Math.min(max, Math.max(min, base + perRoot * Math.sqrt(Math.abs(distance))));
}

/** A quick start and a long, soft arrival: the cubic Bézier curve (0.22, 0.61, 0.36, 1). */
export function easeScrollNatural(progress: number) {
  if (progress <= 0) return 0;
  if (progress >= 1) return 1;
  const curve = (s: number, first: number, second: number) =>
    3 * (1 - s) ** 2 * s * first + 3 * (1 - s) * s ** 2 * second + s ** 3;
  const slope = (s: number) => 3 * (1 - s) ** 2 * 0.22 + 6 * (1 - s) * s * 0.14 + 3 * s ** 2 * 0.64;
  let s = progress;
  for (let step = 0; step < 6; step++) s -= (curve(s, 0.22, 0.36) - progress) / slope(s);
  return curve(s, 0.61, 1);
}

const easeInOut = (progress: number) => (1 - Math.cos(Math.PI * progress)) / 2;

export const motions = {
  toEnd: { duration: (distance: number) => durationOf(toEnd, distance), ease: easeScrollNatural },
  lift: { duration: (distance: number) => durationOf(lift, distance), ease: easeInOut },
};

interface Glide {
  motion: (typeof motions)[keyof typeof motions];
  from: number;
  /** Asked for in every frame, since the target moves while the list grows. */
  target(): number;
  moveTo(position: number): void;
  onArrival?(): void;
}

/** Moves from one position to another over a while; answers the function that ends it halfway. */
export function glide({ motion, from, target, moveTo, onArrival }: Glide) {
  const distance = target() - from;
  if (isMotionReduced() || Math.abs(distance) < 1) {
    moveTo(target());
    onArrival?.();
    return () => {};
  }
  const duration = motion.duration(distance);
  const start = performance.now();
  let frame = requestAnimationFrame(step);
  function step() {
    const progress = Math.min(1, (performance.now() - start) / duration);
    moveTo(from + (target() - from) * motion.ease(progress));
    if (progress < 1) frame = requestAnimationFrame(step);
    else onArrival?.();
  }
  return () => cancelAnimationFrame(frame);
}
