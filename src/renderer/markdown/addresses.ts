import { markdownLineEndingOrSpace, unicodePunctuation } from "micromark-util-character";
import type { Code, Construct, State } from "micromark-util-types";
import type { Processor } from "unified";

declare module "micromark-util-types" {
  // As the dialect names addresses.
  interface TokenTypeMap {
    literalAutolink: "literalAutolink";
    literalAutolinkHttp: "literalAutolinkHttp";
    literalAutolinkWww: "literalAutolinkWww";
  }
}

const EM_DASH = 0x2014;
const LESS_THAN = 60;

/** Whether it ends a sentence or a part of one in Chinese. Addresses escape such signs. */
const isFullWidth = (code: Code) => code !== null && code >= EM_DASH && unicodePunctuation(code);

/** Addresses in a text, up to a blank or a sign of a Chinese sentence. */
export const BARE_ADDRESS =
  /(?<![a-z])(?:https?:\/\/|www\.)[^\s<|\u2014-\u206f\u3000-\u303f\uff01-\uff65]+/gi;

const SENTENCE_SIGNS = "!\"'*,.:;?_~";

/** The address with which a text begins, without what ends the sentence around it. */
export function findAddress(text: string) {
  if (!/^(?:https?:\/\/|www\.)[\p{L}\p{N}]/iu.test(text)) return "";
  let unopened = text.split(")").length - text.split("(").length;
  let end = text.length;
  for (; end > 0; end--) {
    const last = text.charAt(end - 1);
    if (last === ")" && unopened > 0) unopened--;
    else if (!SENTENCE_SIGNS.includes(last)) break;
  }
  return text.slice(0, end);
}

const LONGEST_ADDRESS = 2000;

/** Reads up to the sign that ends the address, and tells the address. */
const measure = (tell: (address: string) => void): Construct => ({
  partial: true,
  tokenize(effects, ok, nok) {
    let text = "";
    const inside: State = (code) => {
      const isNone = text.length === 4 && !/^(?:http|www\.)/i.test(text);
      if (isNone || text.length > LONGEST_ADDRESS) return nok(code);
      const isOver = code === null || code === LESS_THAN || markdownLineEndingOrSpace(code);
      if (isOver || isFullWidth(code)) {
        effects.exit("data");
        const address = isOver ? "" : findAddress(text);
        tell(address);
        return address ? ok(code) : nok(code);
      }
      text += String.fromCharCode(code);
      effects.consume(code);
      return inside;
    };
    return (code) => {
      effects.enter("data");
      return inside(code);
    };
  },
});

/**
 * An address with full-width punctuation behind it. For all others the dialect has a construct,
 * which takes an address to end at a space.
 */
const address: Construct = {
  tokenize(effects, ok, nok) {
    let rest = 0;
    let type: "literalAutolinkHttp" | "literalAutolinkWww";
    const take: State = (code) => {
      if (rest-- > 0) {
        effects.consume(code);
        return take;
      }
      effects.exit(type);
      effects.exit("literalAutolink");
      return ok(code);
    };
    const start: State = (code) => {
      // The words of a link are none themselves.
      const isInLink = this.events.some(
        ([, token]) => /^label(?:Link|Image)$/.test(token.type) && !token._balanced,
      );
      if (isInLink) return nok(code);
      effects.enter("literalAutolink");
      effects.enter(type);
      return take(code);
    };
    const measured = measure((address) => {
      rest = address.length;
      type = /^w/i.test(address) ? "literalAutolinkWww" : "literalAutolinkHttp";
    });
    const isInWord = /[a-z]/i.test(String.fromCharCode(this.previous ?? 0));
    return isInWord ? nok : effects.check(measured, start, nok);
  },
};

/** Lets addresses end where a Chinese sentence goes on without a space. */
export function remarkBareAddresses(this: Processor) {
  const text = Object.fromEntries([..."HhWw"].map((letter) => [letter.charCodeAt(0), address]));
  const data = this.data();
  data.micromarkExtensions = [...(data.micromarkExtensions ?? []), { text }];
}
