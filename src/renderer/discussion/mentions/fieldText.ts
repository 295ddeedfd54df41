import { Fragment, type Node, Schema, Slice } from "@tiptap/pm/model";
import { EditorState, Selection } from "@tiptap/pm/state";
import { formatMentionToken, MENTION_SIGN, type Mention, parseMentionTokens } from "./tokens";

/** Lines of plain text, in which a mention is a single sign. */
export const fieldSchema = new Schema({
  nodes: {
    doc: { content: "line+" },
    line: { content: "(text | mention)*", parseDOM: [{ tag: "div" }], toDOM: () => ["div", 0] },
    text: {},
    mention: {
      inline: true,
      selectable: false,
      attrs: { kind: {}, id: {}, label: {} },
      parseDOM: [
        {
          tag: "[data-mention]",
          getAttrs: ({ dataset }) => parseMentionTokens(dataset.mention ?? "")[0] ?? false,
        },
      ],
      toDOM: ({ attrs }) => [
        "span",
        { "data-mention": formatMentionToken(attrs as Mention) },
        `@${attrs.label}`,
      ],
    },
  },
});

function readLine(line: string) {
  const text = (start: number, end?: number) =>
    start < (end ?? line.length) ? [fieldSchema.text(line.slice(start, end))] : [];
  let place = 0;
  const parts = parseMentionTokens(line).flatMap(({ start, end, ...mention }) => {
    const before = text(place, start);
    place = end;
    return [...before, fieldSchema.node("mention", mention)];
  });
  return fieldSchema.node("line", null, [...parts, ...text(place)]);
}

/** Reads a text as the service stores it. */
const readLines = (value: string) => Fragment.from(value.split(/\r\n?|\n/).map(readLine));

/** The text of a field as the service stores it. */
export const writeLines = ({ doc }: EditorState) =>
  doc.textBetween(0, doc.content.size, "\n", ({ attrs }) => formatMentionToken(attrs as Mention));

/** What other programs get of a copy. */
export const writePlainLines = ({ content }: Slice) =>
  content.textBetween(0, content.size, "\n", ({ attrs }) => `@${attrs.label}`);

export function openLines(value: string, plugins: EditorState["plugins"]) {
  const doc = fieldSchema.node("doc", null, readLines(value));
  return EditorState.create({ doc, plugins, selection: Selection.atEnd(doc) });
}

/** Another text for the field. What both have stays, with the caret and letters that are being composed. */
export function changeLines(state: EditorState, value: string) {
  const { doc } = openLines(value, []);
  const start = state.doc.content.findDiffStart(doc.content);
  const end = state.doc.content.findDiffEnd(doc.content);
  if (start === null || !end) return state;
  const from = Math.min(start, end.a, end.b);
  const change = state.tr.replace(from, end.a, doc.slice(from, end.b));
  return state.apply(change.setMeta("addToHistory", false));
}

export function countMentions(doc: Node) {
  let count = 0;
  doc.descendants(({ type }) => {
    if (type.name === "mention") count++;
  });
  return count;
}

/** The text alone of what is pasted; null for what has mentions, which the schema keeps. */
export function readPastedLines(clipboard: DataTransfer) {
  const text = clipboard.getData("text/plain");
  const isOwn = clipboard.getData("text/html").includes("data-mention");
  return text && !isOwn ? new Slice(readLines(text), 1, 1) : null;
}

/** What is being typed at the caret to find something. */
export interface ComposerQueryState {
  mode: "mention" | "skill";
  /** Where its "@" or "/" stands. */
  start: number;
  query: string;
}

const MENTION_QUERY = new RegExp(`${MENTION_SIGN.source}([^\\s@＠]*)$`);
/** Where Chinese is typed, the key of "/" writes "、". */
const SKILL_QUERY = /(?<=^|[ \n\t])[/、]([^\s/、]*)$/;

/** Finds it in the text before the caret. */
export function resolveComposerQueryState(before: string): ComposerQueryState | null {
  const mention = MENTION_QUERY.exec(before);
  if (mention) return { mode: "mention", start: mention.index, query: mention[1] ?? "" };
  const skill = SKILL_QUERY.exec(before);
  return skill && { mode: "skill", start: skill.index, query: skill[1] ?? "" };
}
