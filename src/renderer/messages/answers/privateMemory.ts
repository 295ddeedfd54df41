const OPENING = "<zavik-private-memory>";
const ENVELOPE = /<zavik-private-memory>[\s\S]*?<\/zavik-private-memory>/gi;
const UNCLOSED = /<zavik-private-memory>[\s\S]*$/i;

/**
 * Leaves out what an agent has written for its own memory. In an answer that is not finished the
 * closing tag may still be missing, or half of the opening one: what could be memory is hidden.
 */
export function stripPrivateMemoryEnvelope(text: string, isUnfinished: boolean) {
  const shown = text.replace(ENVELOPE, "");
  if (!isUnfinished) return shown;
  const known = shown.replace(UNCLOSED, "");
  const lastTag = known.lastIndexOf("<");
  const isBegun = lastTag >= 0 && OPENING.startsWith(known.slice(lastTag).toLowerCase());
  return isBegun ? known.slice(0, lastTag) : known;
}
