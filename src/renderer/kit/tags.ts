import { htmlFlow, htmlText } from "micromark-core-commonmark";
import { markdownLineEnding } from "micromark-util-character";
import type { Construct, Extension, State } from "micromark-util-types";
import { outsideCode } from "./fences";

const LESS_THAN = 60;

/** The elements of HTML. Any other name in angle brackets is a word, as in "List<String>". */
const ELEMENTS = new Set(
  `a abbr address area article aside audio b base bdi bdo big blockquote body br button canvas caption
  center cite code col colgroup data datalist dd del details dfn dialog div dl dt em embed fieldset
  figcaption figure font footer form frame frameset h1 h2 h3 h4 h5 h6 head header hr html i iframe img
  input ins kbd label legend li link main map mark menu meta meter nav noscript object ol optgroup
  option output p param picture pre progress q rp rt ruby s samp script section select small source
  span strike strong style sub summary sup svg table tbody td template textarea tfoot th thead time
  title tr track tt u ul var video wbr`.split(/\s+/),
);

const TAG = /<(\/?)([a-z][\w-]*)(?=[\s/>]|$)/gi;
const MARKUP = outsideCode(new RegExp(`${TAG.source}|<!--|-->`));

/** Tags that need no partner: some elements end by themselves, others are nothing but attributes. */
const ALONE =
  /^<(?:\/?(?:[bh]r|wbr|p|li|d[dt]|t[dhr])(?![\w-])|(?:area|base|col|embed|img|input|link|meta|param|source|track)\s+[a-z])/i;

/** The beginnings of all tags and comments in a text, and the ends of its comments. */
export function tagsIn(text: string) {
  if (!/[<>]/.test(text)) return [];
  const found = [...text.matchAll(MARKUP)].filter(
    ([, code, , name]) => !code && (!name || ELEMENTS.has(name.toLowerCase())),
  );
  return [...new Set(found.map(([tag]) => tag.toLowerCase()))];
}

/** A component in code, which shares its name with an element. */
const COMPONENT = /^<\/?[A-Z][a-z]/;

/** What ends the element or comment that a tag begins, or begins what it ends. */
export function partnerOf(tag: string) {
  if (tag.includes("--")) return tag === "-->" ? "<!--" : "-->";
  return tag.startsWith("</") ? tag.replace("/", "") : tag.replace("<", "</");
}

/** Keeps the words among the tags of a piece of HTML. */
export const escapeWords = (html: string) =>
  html.replace(TAG, (tag, _slash, name) =>
    ELEMENTS.has(name.toLowerCase()) ? tag : tag.replace("<", "&lt;"),
  );

/** Enough to tell a tag from others, and whether it has attributes. */
const ENOUGH = 40;

/**
 * Takes as HTML only what can be: a tag without its partner among the `tags` of the whole text is a
 * word, as in "the <script> tag". As an element it would take along what follows.
 */
export function syntaxOfTags(tags: () => Set<string>): Extension {
  const tag: Construct = {
    partial: true,
    tokenize(effects, ok, nok) {
      let written = "";
      const inside: State = (code) => {
        const isRead = written.endsWith(">") || written.length === ENOUGH;
        if (isRead || code === null || markdownLineEnding(code)) {
          effects.exit("data");
          const isTag =
            ALONE.test(written) || tagsIn(written).some((tag) => tags().has(partnerOf(tag)));
          return isTag && !COMPONENT.test(written) ? ok(code) : nok(code);
        }
        // Tabs have codes of their own.
        written += String.fromCharCode(Math.max(code, 32));
        effects.consume(code);
        return inside;
      };
      return (code) => {
        effects.enter("data");
        return inside(code);
      };
    },
  };
  const onlyTags = (html: Construct): Construct => ({
    ...html,
    name: `${html.name}OfTags`,
    tokenize(effects, ok, nok) {
      return effects.check(tag, html.tokenize.call(this, effects, ok, nok), nok);
    },
  });
  return {
    disable: { null: ["htmlFlow", "htmlText"] },
    flow: { [LESS_THAN]: onlyTags(htmlFlow) },
    text: { [LESS_THAN]: onlyTags(htmlText) },
  };
}
