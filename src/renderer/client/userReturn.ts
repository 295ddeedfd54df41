import { lookForService } from "./connection";

/** Whoever has touched nothing for so long may have gone on with their phone. */
const AWAY_MS = 60_000;

/**
 * The user also comes back to every screen when the window has had the focus all the time: after a sleep,
 * as soon as the service is there, and with the first touch after a while.
 */
export function renewOnReturn() {
  const renew = () => window.dispatchEvent(new Event("focus"));
  window.api?.onAwake(() => lookForService().then(renew));
  let lastTouch = performance.now();
  function touch() {
    const isBack = performance.now() - lastTouch > AWAY_MS;
    lastTouch = performance.now();
    if (isBack) renew();
  }
  for (const way of ["pointermove", "pointerdown", "keydown"]) {
    window.addEventListener(way, touch, { capture: true, passive: true });
  }
}
