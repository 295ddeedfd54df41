import { say } from "@/renderer/kit/spoken";

/** Says what has come in a chat. Whoever works in another one beside it hears first which it is. */
export function sayInChat(part: HTMLElement, text: string, options?: { isUrgent: boolean }) {
  const chat = part.closest("[data-focused]")?.ariaLabel;
  const isBeside = chat !== document.querySelector("[data-focused=true]")?.ariaLabel;
  return say(chat && isBeside ? `${chat}\n${text}` : text, options);
}
