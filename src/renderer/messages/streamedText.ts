import { useEffect, useRef, useState } from "react";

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
