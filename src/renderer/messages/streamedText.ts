import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { isMotionReduced } from "@/renderer/kit/motion";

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

/** In how many steps a drawing comes into sight. */
const STEPS = 6;

/** What is drawn and yet to be seen, in all texts; agentMarkdown.css makes it transparent. */
const unseen = new Highlight();
CSS.highlights.set("unseen", unseen);

/** Lets a range begin so many characters later. Answers whether it goes on that far. */
function skip(range: Range, texts: TreeWalker, characters: number) {
  let offset = range.startOffset + characters;
  let text = texts.currentNode as Text | null;
  while (text && offset >= text.length) {
    offset -= text.length;
    text = texts.nextNode() as Text | null;
  }
  if (text) range.setStart(text, offset);
  return text !== null;
}

/**
 * Lets what a drawing adds to a text type itself out until the next one. That is only painted: the
 * elements hold the whole text from the start, for whoever selects or reads it.
 */
export function useSmoothStream(drawn: string, isStreaming: boolean) {
  const text = useRef<HTMLDivElement>(null);
  const end = useRef<{ block: Element; length: number }>(undefined);
  useLayoutEffect(() => {
    const root = text.current as Element;
    const known = end.current;
    const block = drawn && root.lastElementChild?.lastElementChild;
    end.current = block ? { block, length: block.textContent.length } : undefined;
    if (!isStreaming || !known?.block.isConnected || isMotionReduced()) return;

    const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    texts.currentNode = known.block;
    if (!texts.nextNode()) return;
    const added = new Range();
    added.selectNodeContents(root);
    added.setStart(texts.currentNode, 0);
    if (!skip(added, texts, known.length)) return;

    const step = Math.ceil(added.toString().length / STEPS);
    const typing = setInterval(() => {
      if (!skip(added, texts, step)) stop();
    }, STREAMING_MARKDOWN_RENDER_INTERVAL_MS / STEPS);
    function stop() {
      clearInterval(typing);
      unseen.delete(added);
    }
    unseen.add(added);
    return stop;
  }, [drawn, isStreaming]);
  return text;
}
