import { useEffect, useState } from "react";

/** As long as the second press of a double click may take. */
const SETTLING_MS = 500;

const nextFrame = () => new Promise(requestAnimationFrame);

/**
 * Resolves once the page as it is by now has been in sight for a moment. What the user presses until
 * then was meant for what stood there before; a slow computer takes its time to draw.
 */
async function whenSettled() {
  await nextFrame();
  // What the first frame brings has been drawn when the next one begins.
  await nextFrame();
  await new Promise((resolve) => setTimeout(resolve, SETTLING_MS));
}

/** True until what has this id has settled where another one may have stood. */
export function useJustShown(id: string | undefined) {
  const [settled, setSettled] = useState<string>();
  useEffect(() => {
    let isLatest = true;
    void whenSettled().then(() => isLatest && setSettled(id));
    return () => {
      isLatest = false;
    };
  }, [id]);
  return settled !== id;
}
