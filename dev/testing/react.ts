import { afterAll } from "vitest";

/** React then expects that tests wrap what changes a screen in `act`, and carries it out by its end. */
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });

// A page takes its timers along when it goes. The one of a test would leave them to Node, to act on nothing.
if ("document" in globalThis) {
  const { setTimeout } = globalThis;
  const timers: NodeJS.Timeout[] = [];
  const keep = (...order: Parameters<typeof setTimeout>) => {
    const timer = setTimeout(...order);
    timers.push(timer);
    return timer;
  };
  globalThis.setTimeout = Object.assign(keep, setTimeout);
  afterAll(() => timers.forEach(clearTimeout));
}
