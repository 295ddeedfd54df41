import { type Editor, Extension, type JSONContent, selectionToInsertionEnd } from "@tiptap/core";
import {
  DOMParser,
  Fragment,
  type Node,
  type ParseOptions,
  type Schema,
  Slice,
} from "@tiptap/pm/model";
import { Plugin } from "@tiptap/pm/state";
import { isInTable } from "@tiptap/pm/tables";
import type { EditorView } from "@tiptap/pm/view";
import { CHINESE_LINE_END, isWrapped } from "@/renderer/markdown/lines";
import { parseBilibiliBv } from "@/renderer/markdown/videos/bilibili";
import { unwrapIndentedOrderedLists } from "./documentBody";
import { readForeignHtml } from "./foreignHtml";
import { fitIntoCell } from "./nodes/table";
import { createEditorText } from "./text/editorText";
import { readBlocks } from "./text/readBlocks";
import { readNode, readOuterNode } from "./text/readNode";

const MARKDOWN_SOURCE_RE = /^(?:#{1,6}\s|\s{0,3}(?:```|~~~|\$\$|\\\[$)|\|.+\|)/m;
const TASK = /[-*+]\s+\[[ xX]\]/;
const TABLE_DELIMITER = /\|[-: ]+\|/;

function looksLikeMarkdownSource(text: string) {
  return [MARKDOWN_SOURCE_RE, TASK, TABLE_DELIMITER].some((sign) => sign.test(text.trim()));
}

/** Lists and quotes, which notices and mails have as well. */
const PLAIN_BLOCK = /^\s{0,3}(?:[-*+]\s|\d+[.)]\s|>\s)/m;

/** Each line of words begins a paragraph, be it below an item or within a quote. */
const partLines = (text: string) =>
  text.replace(/\n(?<=\S[^\S\n]*\n)(?=(?:(>) ?)?(?![\s>]|(?:[-*+]|\d+[.)])\s))/g, "\n$1\n");

/** Mails come with the lines that their program has broken. */
const unwrap = (text: string) =>
  text
    .split(/(\n\s*\n)/)
    .map((part) =>
      isWrapped(part.split("\n")) ? part.replace(CHINESE_LINE_END, "").replaceAll("\n", " ") : part,
    )
    .join("");

/** Marks within lines, which stay lines of their own. */
const MARKED_WORDS = /\*\*[^*\s][^*\n]*\*\*|`[^`\n]+`|\[[^[\]\n]+\]\((?:https?:\/)?\/[^)\s]+\)/;

/** What gives words a form that their plain text has not. */
const FORMATTED =
  /<(?:strong|b|em|i|a|img|h[1-6]|ul|ol|table|tr|td|th|math)\b|mso-list|class="katex|data-tex=/i;

/** Editors of code put their text into one block, in which blanks count. */
const CODE_HTML = /<pre[\s>]|white-space:\s*pre\s*[;"']/i;

const IN_COLUMNS = /\n(?: {4,}|\t)\s*[!-~]|[!-~] {3,}[!-~]/;
const BRACE_AT_END = /\{$|^\s*\}/m;

/** Whether a text is code after all: as markdown, its lines would run together. */
const isCode = (text: string) =>
  readBlocks(text).some(
    ({ content: { type }, source }) =>
      !["codeBlock", "sourceBlock", "table"].includes(type ?? "") &&
      (BRACE_AT_END.test(source) || (type === "paragraph" && IN_COLUMNS.test(source))),
  );

/** The rows of a spreadsheet or database that gives no more than their text. */
function readRows(text: string) {
  const rows = text.split("\n").map((line) => line.split("\t"));
  const width = rows[0]?.length ?? 0;
  const isTable = width > 1 && rows.length > 1 && rows.every(({ length }) => length === width);
  return isTable && rows.every(([first]) => first !== "") ? rows : null;
}

/**
 * What a pasted text becomes: code, a table, markdown, a video, plain words, or whatever the editor
 * makes of its HTML. Editors of code name their language.
 */
export function readPastedText(plain: string, html: string, language = "") {
  const text = plain.replace(/\r\n?/g, "\n").replace(/\n+$/, "");
  // What was copied from an editor has its form already.
  if (html.includes("data-pm-slice") || text.trim() === "") return { kind: "asCopied" } as const;
  const hasLines = text.trim().includes("\n");
  if (language && !/^(?:markdown|plaintext)$/.test(language)) {
    return { kind: hasLines ? "code" : "words", text, language } as const;
  }
  if (!language && FORMATTED.test(html)) return { kind: "asCopied" } as const;
  const isCopiedCode = !language && CODE_HTML.test(html);
  const rows = html ? null : readRows(text);
  if (rows) return { kind: "table", rows } as const;
  if (hasLines && (isCopiedCode ? /<span/i.test(html) : !html && isCode(text))) {
    return { kind: "code", text, language } as const;
  }
  if (language === "markdown" || isCopiedCode || looksLikeMarkdownSource(text)) {
    return { kind: "markdown", text: unwrapIndentedOrderedLists(text) } as const;
  }
  if (PLAIN_BLOCK.test(text.trim())) {
    return { kind: "markdown", text: partLines(unwrap(unwrapIndentedOrderedLists(text))) } as const;
  }
  if (!language && MARKED_WORDS.test(text)) {
    return { kind: "markdown", text: text.replace(/\n\s*/g, "\n\n") } as const;
  }
  const bvid = parseBilibiliBv(text);
  if (bvid) return { kind: "video", bvid } as const;
  const words = html ? text : unwrap(text);
  return { kind: language || words !== text ? "words" : "asCopied", text: words } as const;
}

function insertBlocks({ schema, view, state }: Editor, contents: JSONContent[]) {
  const blocks = Fragment.from(contents.map((content) => schema.nodeFromJSON(content)));
  // Words at the ends go on with the paragraph that they are put into.
  const isOpen = (block: Node | null) => (block?.type.name === "paragraph" ? 1 : 0);
  const { $from } = state.selection;
  // The items of a list take the place of an empty one.
  const areItems =
    $from.parent.childCount === 0 && $from.node(-2)?.type === blocks.firstChild?.type;
  const slice = areItems
    ? closeCode(Slice.maxOpen(blocks))
    : new Slice(blocks, isOpen(blocks.firstChild), isOpen(blocks.lastChild));
  const paste = state.tr.replaceSelection(isInTable(state) ? fitIntoCell(slice) : slice);
  selectionToInsertionEnd(paste, 0, -1);
  view.dispatch(paste.scrollIntoView());
}

function htmlOf(rows: string[][]) {
  const table = document.createElement("table");
  for (const cells of rows) {
    const row = table.insertRow();
    for (const words of cells) row.insertCell().textContent = words;
  }
  return table.outerHTML;
}

/** Answers whether it has taken the text; else the editor does. */
function pasteText(editor: Editor, clipboard: DataTransfer) {
  const { state, schema, view } = editor;
  // In code every character stays what it is.
  if (state.selection.$from.parent.type.spec.code) return false;
  const pasted = readPastedText(
    clipboard.getData("text/plain"),
    clipboard.getData("text/html"),
    languageOf(clipboard),
  );
  // A cell has no room for blocks.
  if (isInTable(state) && /markdown|video/.test(pasted.kind)) return false;
  switch (pasted.kind) {
    case "code":
      insertBlocks(editor, readNode({ type: "code", lang: pasted.language, value: pasted.text }));
      return true;
    case "table":
      return view.pasteHTML(htmlOf(pasted.rows));
    case "markdown":
      insertBlocks(
        editor,
        readBlocks(pasted.text, "bilibiliEmbed" in schema.nodes).map(({ content }) => content),
      );
      return true;
    case "video":
      return editor.commands.insertBilibiliEmbed?.({ bvid: pasted.bvid }) ?? false;
    case "words":
      return view.pasteText(pasted.text);
    default:
      return false;
  }
}

/** VS Code and its kin say what they have been asked to copy. */
const languageOf = (clipboard: DataTransfer) =>
  /"mode":"([^"]+)"/.exec(clipboard.getData("vscode-editor-data"))?.[1];

/** Reads HTML as markdown has it, so that nothing is shown that would be lost with the next save. */
function createForeignParser(schema: Schema): DOMParser {
  const own = DOMParser.fromSchema(schema);
  return Object.assign(Object.create(own), {
    parseSlice(page: HTMLElement, options: ParseOptions) {
      // Plain words, and what was copied from an editor.
      if (options.preserveWhitespace) return own.parseSlice(page, options);
      // Rows may come without their table.
      const blocks = readForeignHtml(page.closest("table")?.parentElement ?? page);
      const contents = blocks.flatMap((block) => readOuterNode(block));
      return new Slice(Fragment.from(contents.map(schema.nodeFromJSON)), 0, 0);
    },
  });
}

/** Lines of code stay apart from the words that they are put between. */
function closeCode({ content, openStart, openEnd }: Slice) {
  const isCode = (block: Node | null) =>
    block?.type.name === "codeBlock" && block.textContent.includes("\n");
  const start = isCode(content.firstChild) ? 0 : openStart;
  return new Slice(content, start, isCode(content.lastChild) ? 0 : openEnd);
}

/** Several blocks are copied as markdown; of a single one the words alone. */
function writeCopied({ content }: Slice, { state: { schema } }: EditorView) {
  let texts = 0;
  content.descendants((node) => {
    if (node.isTextblock) texts += 1;
  });
  if (texts < 2) return "";
  const isRows = content.firstChild?.type.name === "tableRow";
  const blocks = isRows ? schema.node("table", null, content) : content;
  return createEditorText(schema).write(schema.node("doc", null, blocks));
}

/** How texts come from other programs into an editor, and from there to them. */
export const Pasting = Extension.create({
  name: "pasting",
  addProseMirrorPlugins() {
    const { editor } = this;
    return [
      new Plugin({
        props: {
          handlePaste: (_view, { clipboardData }) =>
            clipboardData !== null && pasteText(editor, clipboardData),
          clipboardParser: createForeignParser(editor.schema),
          clipboardTextSerializer: writeCopied,
          transformPasted: closeCode,
        },
      }),
    ];
  },
});
