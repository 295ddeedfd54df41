import type { Break, Html, Root } from "mdast";
import type { Extension } from "mdast-util-from-markdown";
import { definition, labelEnd } from "micromark-core-commonmark";
import { asciiDigit } from "micromark-util-character";
import type { Construct, State } from "micromark-util-types";
import type { Parser, Processor } from "unified";
import { isLinkTarget } from "@/renderer/client/links/targets";
import { syntaxOfTags, tagsIn } from "@/renderer/kit/tags";
import { keepChineseLines } from "./lines";

const BRACKET = 91;
const CLOSING_BRACKET = 93;
const STAR = 42;
const DOT = 46;

/**
 * The target of a link, which is not drawn. It names an address, and stands at the margin: in a list
 * of sources it is to be read, and a text that is read block by block would not find it.
 */
const target: Construct = {
  tokenize(effects, ok, nok) {
    const start = this.now();
    const accept: State = (next) => {
      const [, address = ""] = this.sliceSerialize({ start, end: this.now() }).split("]:");
      if (isLinkTarget(address.trim())) return ok(next);
      this.parser.defined.pop();
      return nok(next);
    };
    return start.column === 1 ? definition.tokenize.call(this, effects, accept, nok) : nok;
  },
};

/** What follows the brackets of a link or picture, with a sign that an address has and words have not. */
const ADDRESS = /^\](?!\()|^\]\(\s*(?:[)<]|[^\s)]*[./#:?=&%@\\])/;

/** The end of a link. In "a[i](n)" and "[必填](见附件)" there is none. */
const linkEnd: Construct = {
  ...labelEnd,
  name: "linkEnd",
  tokenize(effects, ok, nok) {
    const start = this.now();
    const accept: State = (next) => {
      if (ADDRESS.test(this.sliceSerialize({ start, end: this.now() }))) return ok(next);
      const [, beginning] =
        this.events.findLast(
          ([, { type, _balanced }]) => /^label(?:Link|Image)$/.test(type) && !_balanced,
        ) ?? [];
      if (beginning) beginning._balanced = true;
      return nok(next);
    };
    return labelEnd.tokenize.call(this, effects, accept, nok);
  },
};

/** The stars of "10*20*30", which mark nothing, with the number between them. */
const times: Construct = {
  tokenize(effects, ok, nok) {
    let stars = 0;
    const inside: State = (code) => {
      if (stars === 2) {
        effects.exit("data");
        return asciiDigit(code) ? ok(code) : nok(code);
      }
      if (code === STAR && this.previous !== STAR) stars += 1;
      else if (code !== DOT && !asciiDigit(code)) return nok(code);
      effects.consume(code);
      return inside;
    };
    const start: State = (code) => {
      effects.enter("data");
      return inside(code);
    };
    return asciiDigit(this.previous) ? start : nok;
  },
};

const LINE_BREAK = /^<br\s*\/?>$/i;

/** The one tag that all texts have: in a table there is no other way to begin a line. */
const lineBreaks: Extension = {
  exit: {
    htmlText(token) {
      const value = this.resume();
      const node = this.stack.at(-1) as Html | Break;
      Object.assign(node, LINE_BREAK.test(value) ? { type: "break", value: undefined } : { value });
      this.exit(token);
    },
  },
};

/** Leaves words that look like markdown or HTML as they are written. */
export function remarkWords(this: Processor) {
  let tags = new Set<string>();
  const parse = this.parser as Parser<Root>;
  this.parser = (text, file) => {
    tags = new Set(tagsIn(text));
    const root = parse(text, file);
    keepChineseLines(root, text.split("\n"));
    return root;
  };
  const data = this.data();
  data.micromarkExtensions = [
    ...(data.micromarkExtensions ?? []),
    {
      disable: { null: ["definition", "labelEnd"] },
      contentInitial: { [BRACKET]: target },
      text: { [CLOSING_BRACKET]: linkEnd, [STAR]: times },
    },
    syntaxOfTags(() => tags),
  ];
  data.fromMarkdownExtensions = [...(data.fromMarkdownExtensions ?? []), lineBreaks];
}
