import type { Html, Link, Literal, Table, Text } from "mdast";
import { gfmTableToMarkdown } from "mdast-util-gfm-table";
import { defaultHandlers, type Handle, type Options } from "mdast-util-to-markdown";
import { cjkFriendlyToMarkdown } from "mdast-util-to-markdown-cjk-friendly";
import { cjkFriendlyGfmStrikethroughToMarkdown } from "mdast-util-to-markdown-cjk-friendly-gfm-strikethrough";
import { tagsIn } from "@/renderer/kit/tags";
import { BARE_ADDRESS, findAddress } from "@/renderer/markdown/addresses";
import { withoutStrokes } from "@/renderer/markdown/formulas";
import { once } from "../once";

declare module "mdast" {
  interface PhrasingContentMap {
    signs: Signs;
  }
  interface RootContentMap {
    signs: Signs;
  }
}

/** What means something only without escapes. Unlike HTML it can begin a line among words. */
interface Signs extends Literal {
  type: "signs";
}

export const asSigns = (value: string): Signs => ({ type: "signs", value });

/** What stands in the text as it is, like HTML. */
export const asWritten = (value: string): Html => ({ type: "html", value });

/** What the writer escapes although nothing in our dialect begins there, and blanks at line ends. */
const NEEDLESS = [
  /(?<!\\)&#x(?:20|9);/g,
  /\\(?=&(?!#?\w+;))/g,
  /(?<=[^~])\\(?=~[^~\\])/g,
  /\\(?=\[[^[\]\\\n]{2,}\](?![[(:]))/g,
  /(?<!\\)\\(?=(?:#+|=+)[^#=\s])/g,
];

/** Words in angle brackets that are no tags need no escape. */
const writeWords = (escaped: string, words: string) => (tagsIn(words).length > 0 ? escaped : words);

/** Addresses have no escapes, and take in whatever follows them without a blank. */
const writeAddress = (after: string) => (written: string, place: number, text: string) => {
  // A last one belongs to the sign behind them.
  const [, nextEscape = ""] = /^(?:[^\\]|\\.)*(\\?)$/.exec(written) ?? [];
  const words = written.replace(/\\([!-/:-@[-`{-~]|$)/g, "$1");
  const address = findAddress(words);
  if (!address) return written;
  const isAtEnd = place + written.length === text.length;
  if (!nextEscape && (!isAtEnd || /^(?:\s|$)/.test(after))) return words;
  const link = /^w/i.test(address) ? `[${address}](http://${address})` : `<${address}>`;
  return link + words.slice(address.length) + nextEscape;
};

const writeText: Handle = (node: Text, _parent, state, info) => {
  const text = NEEDLESS.reduce(
    (text, needless) => text.replace(needless, ""),
    state.safe(node.value, info),
  ).replace(/(?<!\\)\\(<\/?[a-z][\w-]*[\s,/>])/gi, writeWords);
  if (state.stack.some((construct) => ["label", "autolink"].includes(construct))) return text;
  // At the end of a line, an escaped bracket would begin a formula.
  return text.replace(/\\(?=\[$)/gm, "").replace(BARE_ADDRESS, writeAddress(info.after));
};

const BARE =
  /^(?:(?:https?:\/\/|www\.)[^\s<>]*[\p{L}\p{N}_/=#%&-]|[\w.+-]+@[\w-]+(?:\.[a-z]+)+)$/iu;

/** An address that was not set in brackets needs none between blanks. */
const writeLink: Handle = (node: Link, parent, state, info) => {
  const [words] = node.children;
  const text = words?.type === "text" ? words.value : "";
  const isBare = ["", "http://", "mailto:"].some((scheme) => node.url === scheme + text);
  const isFree = /(?:^|[\s(])$/.test(info.before) && /^(?:\s|$)/.test(info.after);
  if (isBare && isFree && !node.title && BARE.test(text)) return text;
  // Between angle brackets no host has an underscore.
  if (/^mailto:.*@.*_/.test(node.url) && isBare) return `[${text}](${node.url})`;
  return defaultHandlers.link(node, parent, state, info);
};

const writeSigns: Handle = ({ value }: Signs, _parent, { stack }) =>
  stack.includes("tableCell") && value.startsWith("$") ? withoutStrokes(value) : value;

const tables = gfmTableToMarkdown();
const friendly = cjkFriendlyToMarkdown();

const lineOf = (cells: string[]) =>
  `|${cells.map((cell) => (cell ? ` ${cell} |` : " |")).join("")}`;

/** Some readers ask for three dashes under a head. */
const RULES = { left: ":---", center: ":---:", right: "---:" };

const writeTable: Handle = (table: Table, _parent, state, info) => {
  const [head = "", ...rows] = table.children.map((row) =>
    lineOf(row.children.map((cell) => state.handle(cell, row, state, info))),
  );
  const rule = lineOf((table.align ?? []).map((side) => (side ? RULES[side] : "---")));
  return [head, rule, ...rows].join("\n");
};

/** How the dialect of all other views is written. */
export const markdownForm: Options = {
  listItemIndent: "one",
  // Its lines would go on with the last item of a list above it, and words below it with its rows.
  join: [
    (above, block) =>
      above.type === "table" || (block.type === "table" && above.type !== "paragraph")
        ? 1
        : undefined,
  ],
  extensions: [tables, friendly, cjkFriendlyGfmStrikethroughToMarkdown()],
  handlers: {
    text: writeText,
    // Words right before it are told with which sign it begins.
    link: Object.assign(writeLink, { peek: defaultHandlers.link.peek }),
    signs: writeSigns,
    paragraph: once(friendly.handlers?.paragraph as Handle),
    table: writeTable,
  },
};
