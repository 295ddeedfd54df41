/** A member or an agent whom a text names. */
export interface Mention {
  kind: "user" | "agent";
  id: string;
  label: string;
}

const UNNAMED = { user: "成员", agent: "数字员工" };

/** As in "@[Ann](user:u1)" and "@[Scout](agent:a_1)". */
export const MENTION_TOKEN = /@\[([^\]]+)\]\((?:(user):([A-Za-z0-9]+)|(agent):(\w+))\)/g;

/** The "@" before a name, also as Chinese input methods write it, but not that of "mail a@b". */
export const MENTION_SIGN = /(?<![\w.%+-])[@＠]/;

/** How a mention is written in the texts that the service stores. */
export function formatMentionToken({ kind, id, label }: Mention) {
  return `@[${label.replace(/[[\]]/g, "").trim() || UNNAMED[kind]}](${kind}:${id})`;
}

interface MentionToken extends Mention {
  start: number;
  end: number;
}

export function parseMentionTokens(body: string): MentionToken[] {
  return [...body.matchAll(MENTION_TOKEN)].map((token) => {
    const [written, label = "", , userId, , agentId = ""] = token;
    const start = token.index;
    const whom = userId
      ? { kind: "user" as const, id: userId }
      : { kind: "agent" as const, id: agentId };
    return { ...whom, label, start, end: start + written.length };
  });
}

/** Whom a text names, each once. */
export function extractMentionIds(body: string, kind: Mention["kind"]) {
  const named = parseMentionTokens(body).filter((token) => token.kind === kind);
  return [...new Set(named.map(({ id }) => id))];
}

/** The name to show: as the service knows it now, else as it was written, unless that is only an id. */
export function resolveMentionDisplayLabel(
  { kind, id, label }: Mention,
  known: readonly Mention[],
) {
  const current = known.find((mention) => mention.kind === kind && mention.id === id);
  const written = label.trim();
  const isStale = kind === "user" && written === id;
  return current?.label.trim() || (isStale ? "" : written) || UNNAMED[kind];
}

/** Older texts name people only by "@" and their name; each who is known to be meant gets a token. */
export function rewritePlainMentionsToTokens(body: string, meant: readonly Mention[]) {
  if (parseMentionTokens(body).length > 0) return body;
  return meant.reduce((text, mention) => {
    const label = mention.label.trim();
    const written = [`@ ${label}`, `@${label}`].find((plain) => text.includes(plain));
    // A function, since a name may hold what a replacement takes for a sign.
    return label && written ? text.replace(written, () => formatMentionToken(mention)) : text;
  }, body);
}

/** Code, links and tokens, in which no name is typed out. */
const NO_WORDS = /`{3}[\s\S]*?(?:`{3}|$)|`[^`\n]*`|\[[^\]]*\]\([^)]*\)|https?:\/\/[!-~]+/;

/** A letter of those scripts that part words by blanks. */
const LETTER = "(?:(?!\\p{sc=Han})[\\p{L}\\p{N}_])";
const endsInLetter = new RegExp(`${LETTER}$`, "u");

/**
 * Gives tokens to the people and agents whose names somebody has typed out after "@", unless several
 * share the name. In Chinese the sentence goes on without a blank, so a name ends where no longer one
 * fits.
 */
export function encodeTypedMentions(text: string, candidates: readonly Mention[]) {
  const names = candidates
    .map(({ label }) => label.trim())
    .filter(Boolean)
    .toSorted((one, other) => other.length - one.length)
    .map((name) => {
      const written = name.replace(/[\\^$.*+?()[\]{}|/]/g, "\\$&");
      return endsInLetter.test(name) ? `${written}(?!${LETTER})` : written;
    });
  if (names.length === 0) return text;
  const typed = `${MENTION_SIGN.source}\\s*(${names.join("|")})`;
  return text.replace(new RegExp(`${NO_WORDS.source}|${typed}`, "gu"), (written, name) => {
    const [candidate, other] = candidates.filter(({ label }) => label.trim() === name);
    return candidate && !other ? formatMentionToken(candidate) : written;
  });
}
