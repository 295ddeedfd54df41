import { useEffect, useState } from "react";
import { wait } from "./wait";

/**
 * For how long something must have been in sight until a press can be meant for it. With the time in
 * which it comes, this covers the second press of a double click, and not the next one of somebody
 * quick.
 */
export const SETTLING_MS = 400;

const nextFrame = () => new Promise(requestAnimationFrame);

/** Resolves once the page as it is by now has been in sight for a moment; a slow computer draws late. */
async function whenSeen() {
  await nextFrame();
  // What the first frame brings has been drawn when the next one begins.
  await nextFrame();
  await wait(SETTLING_MS);
}

/**
 * True until what has this id has been seen. For what comes by itself, or asks the next question with
 * the same buttons. Disable what must not hear a key either; otherwise mark the part around as
 * `data-settling`, whose buttons look the same and only let the pointer through.
 */
export function useJustShown(id: unknown) {
  const [settled, setSettled] = useState<unknown>();
  useEffect(() => {
    let isLatest = true;
    void whenSeen().then(() => isLatest && setSettled(id));
    return () => {
      isLatest = false;
    };
  }, [id]);
  return settled !== id;
}
