/** How far outside the visible part something is made ready. */
const AHEAD = "600px";

/** Acts whenever the element comes near the visible part of its page or list, until it is told to stop. */
export function whenNear(element: Element, act: () => void) {
  const observer = new IntersectionObserver(
    (entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) act();
    },
    { rootMargin: AHEAD, scrollMargin: AHEAD },
  );
  observer.observe(element);
  return () => observer.disconnect();
}
