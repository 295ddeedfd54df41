/** A label with brackets in it, such as "A[用户(登录)]". Around the whole of it they name a shape. */
const LABEL = /([[{|])(?!\()([^"[\]{}|\n]*[()][^"[\]{}|\n]*)([\]}|])/g;

export const quoteLabels = (text: string) => text.replace(LABEL, '$1"$2"$3');

const WORD = '(?:[^"[\\](){},:;<>|=\\s-]|-(?![->\\s]))';
const NAME = new RegExp(`"[^"\\n]*"|(?:${WORD}(?:${WORD}|[ \\t])*)?[^\\p{ASCII}]${WORD}*`, "gu");

/** Some kinds of diagram take names that are not ASCII only in quotes. */
export function quoteNames(text: string) {
  const quote = (name: string) => (name.startsWith('"') ? name : `"${name}"`);
  // The first word of a line says what the name is for.
  return text.replace(
    /^([ \t]*(?:[a-z][\w-]*[ \t]+)?)(.*)$/gim,
    (_, start: string, rest: string) => start + rest.replace(NAME, quote),
  );
}
