import { useEffect, useRef, useState } from "react";

/** How many of the characters that are still hidden the next frame shows. */
function revealStep(remaining: number) {
  if (remaining > 35) return Math.ceil(remaining * 0.25);
  if (remaining > 15) return Math.ceil(remaining * 0.18);
  return remaining > 4 ? 2 : 1;
}

/** Lets a text that arrives in bursts type itself out, the faster the more is waiting. */
export function useSmoothStream(target: string, isStreaming: boolean) {
  const [revealed, setRevealed] = useState(target);
  useEffect(() => {
    if (revealed === target) return;
    const frame = requestAnimationFrame(() => {
      const remaining = target.length - revealed.length;
      const isBehind = isStreaming && remaining > 0;
      setRevealed(isBehind ? target.slice(0, revealed.length + revealStep(remaining)) : target);
    });
    return () => cancelAnimationFrame(frame);
  }, [revealed, target, isStreaming]);
  return revealed;
}

const STREAMING_MARKDOWN_RENDER_INTERVAL_MS = 300;

/** A text that changes many times a second, as it is to be drawn: the latest, but not each time. */
export function useStreamingMarkdownSnapshot(content: string, isStreaming: boolean) {
  const [snapshot, setSnapshot] = useState(content);
  const drawnAt = useRef(0);
  useEffect(() => {
    const sinceDrawn = performance.now() - drawnAt.current;
    const wait = isStreaming ? STREAMING_MARKDOWN_RENDER_INTERVAL_MS - sinceDrawn : 0;
    const drawing = setTimeout(() => {
      drawnAt.current = performance.now();
      setSnapshot(content);
    }, wait);
    return () => clearTimeout(drawing);
  }, [content, isStreaming]);
  return snapshot;
}
