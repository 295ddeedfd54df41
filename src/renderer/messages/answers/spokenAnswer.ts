import { useEffect, useEffectEvent, useRef } from "react";
import { readableText } from "@/renderer/kit/spoken";
import { sayInChat } from "../sayInChat";

/** Its end may take a moment to be drawn. */
const WHOLE_AFTER_MS = 300;

/** About a minute of speech. Whoever wants to hear more reads on in the conversation. */
const LONGEST_SPEECH = 600;

/**
 * Has an answer said once it has been written, without what the agent has thought and called. Answers
 * the ref for the column in which it stands.
 */
export function useSpokenAnswer(isWriting: boolean, author: string) {
  const column = useRef<HTMLDivElement>(null);
  const wasWriting = useRef(isWriting);
  const sayAnswer = useEffectEvent(() => {
    if (!column.current) return;
    const parts = column.current.querySelectorAll<HTMLElement>(
      ":scope > :not(header, section, [role=toolbar])",
    );
    const words = Array.from(parts, readableText).join("\n");
    const isLong = words.length > LONGEST_SPEECH;
    const beginning = isLong ? `${words.slice(0, LONGEST_SPEECH)}…` : words;
    sayInChat(column.current, `${author}\n${beginning}`);
  });
  useEffect(() => {
    const hasEnded = wasWriting.current && !isWriting;
    wasWriting.current = isWriting;
    if (!hasEnded) return;
    const saying = setTimeout(sayAnswer, WHOLE_AFTER_MS);
    return () => clearTimeout(saying);
  }, [isWriting]);
  return column;
}
