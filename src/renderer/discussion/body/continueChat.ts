const CONTINUE_CHAT = /\n\n\[继续对话\s*→\]\(\/agent\?session(?:Id)?=([\w-]+)\)\s*$/;

/** Parts an agent's comment from the link at its end, which leads to the chat behind it. */
export function splitAgentContinueChat(written: string) {
  const link = CONTINUE_CHAT.exec(written);
  if (!link) return { body: written, sessionId: null };
  return { body: written.slice(0, link.index).trimEnd(), sessionId: link[1] ?? null };
}
