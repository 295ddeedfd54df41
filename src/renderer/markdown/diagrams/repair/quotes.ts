/** What may stand behind a node: the end of its line, another node, or a line to one. */
const BEHIND = "(?=[ \\t]*(?:$|;|&|:::|[ox<]?(?:--|==|-\\.|~~)))";

/** The labels of nodes, such as "A[用户(登录)]". Two brackets in a row name a shape. */
const NODE_LABELS = ["[]", "{}", "()"].map(
  ([open, close]) =>
    new RegExp(
      `(?<=[\\p{L}\\p{N}_]\\${open})(?![[({/\\\\])([^"\\n]{1,200}?)(?=\\${close}${BEHIND})`,
      "gmu",
    ),
);
const LINE_LABEL = /(?<=\|)([^"|\n]*[()[\]{}][^"|\n]*)(?=\|)/g;
const GROUP_LABEL = /(?<=^[ \t]*subgraph[ \t]+)([^"[\n]*\(.*)/gm;
const LABELS = [...NODE_LABELS, LINE_LABEL, GROUP_LABEL];

/** In flowcharts, labels with brackets in them need quotes. */
export const quoteLabels = (text: string) =>
  LABELS.reduce((quoted, label) => quoted.replace(label, '"$1"'), text);

/** The name of a point, which stands before its place. */
const POINT = /(?<=^[ \t]*)([^\s"][^"\n]*?)(?=[ \t]*:[ \t]*\[[\d., ]+\])/gm;

const WORD = '(?:[^"[\\](){},:;<>|=\\s-]|-(?![->\\s]))';
const REMARK = "(?<=[ \\t])\\([^()\\n]*\\)";
const NAME = new RegExp(
  `"[^"\\n]*"|(?:${WORD}(?:${WORD}|[ \\t]|${REMARK}){0,99})?(?:[^\\p{ASCII}]|${REMARK})${WORD}*`,
  "gu",
);

/** Some kinds of diagram take names with other signs than ASCII, or with brackets, only in quotes. */
export function quoteNames(text: string) {
  const quote = (name: string) => (name.startsWith('"') ? name : `"${name}"`);
  // The first word of a line says what the name is for. Of a title, quotes would be a part.
  return text
    .replace(POINT, '"$1"')
    .replace(
      /^(?![ \t]*(?:pie[ \t]+)?title\b)([ \t]*(?:[a-z][\w-]*[ \t]+)?)(.*)$/gim,
      (_, start: string, rest: string) => start + rest.replace(NAME, quote),
    );
}

export const quoteTitle = (text: string) =>
  text.replace(/^([ \t]*title[ \t]+)([^"\n]+)$/gm, '$1"$2"');
