import remarkCjkFriendly from "remark-cjk-friendly/parseOnly";
import remarkCjkFriendlyGfmStrikethrough from "remark-cjk-friendly-gfm-strikethrough/parseOnly";
import remarkGfm from "remark-gfm";
import type { PluggableList } from "unified";
import { remarkBareAddresses } from "./addresses";
import { remarkFormulas } from "./formulas";
import { remarkWords } from "./words";

// In Chinese a single tilde stands between two numbers.
const strikethrough = { singleTilde: false };

/** The one dialect of chats, events and comments. */
export const zavikRemarkPlugins: PluggableList = [
  [remarkGfm, strikethrough],
  remarkBareAddresses,
  remarkCjkFriendly,
  [remarkCjkFriendlyGfmStrikethrough, strikethrough],
  remarkFormulas,
  remarkWords,
];
