import type { Root } from "mdast";
import { htmlFlow, htmlText } from "micromark-core-commonmark";
import type { Construct } from "micromark-util-types";
import type { Parser, Processor } from "unified";

const LESS_THAN = 60;
const TAG = /<(\/?)([a-z][\w-]*)(?![\w-])([^<>]*)>/gi;
/** Elements that need no end. */
const ENDLESS = /^(?:[bh]r|p|li|d[dt]|t[dhr])$/;

/** Where the tags begin that have neither attributes nor another one to begin or end. */
function findLoneTags(text: string) {
  const tags = [...text.matchAll(TAG)].map(({ 1: slash, 2: name = "", 3: attributes, index }) => {
    const element = name.toLowerCase();
    const [own, other] = slash ? [`/${element}`, element] : [element, `/${element}`];
    return { own, other, index, isPlain: !attributes && !ENDLESS.test(element) };
  });
  const names = new Set(tags.map(({ own }) => own));
  const lone = tags.filter(({ isPlain, other }) => isPlain && !names.has(other));
  return new Set(lone.map(({ index }) => index));
}

/**
 * For texts with HTML in them: "List<String>" and "the <script> tag" are words. As elements they would
 * take along what follows.
 */
export function remarkLoneTags(this: Processor) {
  let lone = new Set<number>();
  const parse = this.parser as Parser<Root>;
  this.parser = (text, file) => {
    lone = findLoneTags(text);
    return parse(text, file);
  };

  const unlessLone = (html: Construct): Construct => ({
    ...html,
    name: `${html.name}InPairs`,
    tokenize(effects, ok, nok) {
      return lone.has(this.now().offset) ? nok : html.tokenize.call(this, effects, ok, nok);
    },
  });
  const data = this.data();
  data.micromarkExtensions = [
    ...(data.micromarkExtensions ?? []),
    {
      disable: { null: ["htmlFlow", "htmlText"] },
      flow: { [LESS_THAN]: unlessLone(htmlFlow) },
      text: { [LESS_THAN]: unlessLone(htmlText) },
    },
  ];
}
