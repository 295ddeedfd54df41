import type { Parent } from "mdast";
import type { CompileContext } from "mdast-util-from-markdown";
import { type Math as DisplayMath, type InlineMath, mathFromMarkdown } from "mdast-util-math";
import { math } from "micromark-extension-math";
import { markdownLineEnding, markdownSpace } from "micromark-util-character";
import type { Construct, Extension, State, Token, TokenizeContext } from "micromark-util-types";
import type {} from "remark-parse";
import type { Processor } from "unified";

const DOLLAR = 36;
const { flow, text } = math();
const [block, inline] = [flow?.[DOLLAR], text?.[DOLLAR]] as [Construct, Construct];

const dollarsAlone: Construct = {
  partial: true,
  tokenize(effects, ok, nok) {
    const restOfLine: State = (code) => {
      if (code === null || markdownLineEnding(code)) {
        effects.exit("data");
        return ok(code);
      }
      if (code !== DOLLAR && !markdownSpace(code)) return nok(code);
      effects.consume(code);
      return restOfLine;
    };
    return (code) => {
      effects.enter("data");
      return restOfLine(code);
    };
  },
};

/** Commands, powers, indices, and a letter alone or in a term: neither prices nor names have them. */
const TEX = /\\[a-z]|\^|\b[a-z]_|^\$\s*[a-z]\s*(?:\$$|[(,+\-*/<>=]\s*[^\s$])/i;

/** A sentence goes on between the dollars, or a path or term right behind them. */
const GOES_ON = /[\u3000-\u303f\uff01-\uff65“”]|\w[/,:=>"'-]+\$$/;

/**
 * In "from $5 to $10", "$HOME/$USER" and "$('a'),$('b')" the dollars begin prices and names and
 * enclose no formula.
 */
function areSigns(enclosed: string, following: string) {
  if (enclosed.startsWith("$$")) return false;
  // They stand in the names of links or pictures, or call a function.
  if (/^\$\(["']|\]\((?:\/|\w+:)/.test(enclosed)) return true;
  if (/^[\w.]/.test(following) && /[^\p{ASCII}]\$$/u.test(enclosed)) return true;
  const [, before, after] = /^\$(\s?)[\s\S]*?(\s?)\$$/.exec(enclosed) ?? [];
  // Some models set blanks on both sides.
  if (TEX.test(enclosed)) return before !== after;
  return /^[\w({]/.test(following) || GOES_ON.test(enclosed) || Boolean(before || after);
}

/** Cuts a text at its formulas: every second part is one. */
export function splitAtFormulas(text: string) {
  const parts: string[] = [];
  let end = 0;
  for (const { index } of text.matchAll(/(?<!\$)\$/g)) {
    if (index < end) continue;
    const rest = text.slice(index);
    const [formula] = /^(\$+)(?!\$)[\s\S]*?[^$]\1(?!\$)/.exec(rest) ?? [];
    if (!formula || areSigns(formula, rest.slice(formula.length))) continue;
    parts.push(text.slice(end, index), formula);
    end = index + formula.length;
  }
  return [...parts, text.slice(end)];
}

/** TeX for a table, in which a stroke would end the cell, and an escaped one would be double. */
export const withoutStrokes = (tex: string) =>
  tex.replace(/(?<!\\)\|([a-z]?)/gi, (_, letter) => (letter ? `\\vert ${letter}` : "\\vert"));

/** Whether a formula has begun behind the words of the paragraph above, and ends here. */
function isFormulaOpen({ events, sliceSerialize, now }: TokenizeContext) {
  const [, above] = events.findLast(([at, { type }]) => at === "enter" && type === "content") ?? [];
  const dollars = above && sliceSerialize({ start: above.start, end: now() }).match(/\$\$/g);
  return (dollars?.length ?? 0) % 2 === 1;
}

const syntax: Extension = {
  // Where TeX stands right after the dollars they enclose it and open no block: else the rest of
  // the text would be part of it.
  flow: {
    [DOLLAR]: {
      ...block,
      tokenize(effects, ok, nok) {
        const begin = block.tokenize.call(this, effects, ok, nok);
        const start: State = (code) =>
          this.interrupt && isFormulaOpen(this) ? nok(code) : begin(code);
        return effects.check(dollarsAlone, start, nok);
      },
    },
  },
  text: {
    [DOLLAR]: {
      ...inline,
      tokenize(effects, ok, nok) {
        const start = this.now();
        const accept: State = (next) => {
          const enclosed = this.sliceSerialize({ start, end: this.now() });
          const following = next === null ? "" : String.fromCodePoint(Math.max(next, 32));
          return areSigns(enclosed, following) ? nok(next) : ok(next);
        };
        return inline.tokenize.call(this, effects, accept, nok);
      },
    },
  },
};

const reading = mathFromMarkdown();

function leaveFormula(this: CompileContext, token: Token) {
  reading.exit?.[token.type]?.call(this, token);
  const node = (this.stack.at(-1) as Parent).children.at(-1) as DisplayMath | InlineMath;
  const isDisplayed = this.sliceSerialize(token).startsWith("$$");
  const tex = isDisplayed ? normalizeDisplayMathLineBreaks(node.value) : node.value;
  node.data = {
    hName: "code",
    hProperties: { className: [isDisplayed ? "language-math" : "language-math-inline"] },
    hChildren: [{ type: "text", value: tex }],
  };
}

const exit = { ...reading.exit, mathFlow: leaveFormula, mathText: leaveFormula };

/**
 * TeX in several lines needs an environment that aligns them. Its line feeds may have come as the
 * letter n.
 */
function normalizeDisplayMathLineBreaks(tex: string) {
  if (/\\begin\s*\{/.test(tex)) return tex;
  const lines = tex.replace(/\\\\n(?=[\\\s])/g, "\\\\\n");
  return lines.includes("\\\\") ? `\\begin{aligned}\n${lines.trim()}\n\\end{aligned}` : tex;
}

/**
 * Formulas between dollars. They come as code elements for the views to draw: of the language
 * "math" when they stand on lines of their own, else of "math-inline".
 */
export function remarkFormulas(this: Processor) {
  const data = this.data();
  data.micromarkExtensions = [...(data.micromarkExtensions ?? []), syntax];
  data.fromMarkdownExtensions = [...(data.fromMarkdownExtensions ?? []), { ...reading, exit }];
}
