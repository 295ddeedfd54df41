import { type Editor, selectionToInsertionEnd } from "@tiptap/core";
import { Fragment, type Node, Slice } from "@tiptap/pm/model";
import { isInTable } from "@tiptap/pm/tables";
import { parseBilibiliBv } from "@/renderer/markdown/videos/bilibili";
import { unwrapIndentedOrderedLists } from "./documentBody";
import { readBlocks } from "./text/readBlocks";

const MARKDOWN_SOURCE_RE = /^(?:#{1,6}\s|\s{0,3}(?:```|~~~|[-*+]\s|\d+[.)]\s|>\s)|\|.+\|)/m;
const TASK = /[-*+]\s+\[[ xX]\]/;
const TABLE_DELIMITER = /\|[-: ]+\|/;
const RICH_HTML_TAG_RE =
  /<(?:strong|b|em|i|a|img|h[1-6]|ul|ol|li|blockquote|pre|code|table|thead|tbody|tr|td|th|p|br)\b/i;

function looksLikeMarkdownSource(text: string) {
  return [MARKDOWN_SOURCE_RE, TASK, TABLE_DELIMITER].some((sign) => sign.test(text.trim()));
}

/** Editors of code put their text into one block. */
function isPreWrappedClipboardHtml(html: string) {
  const tags = html.replace(/<!--[\s\S]*?-->/g, "");
  return /<pre[\s>]/i.test(tags) && !/<(?:ul|ol|table|h[1-6])[\s>]/i.test(tags);
}

/**
 * What a pasted text becomes: markdown, a video, or whatever the editor makes of it by itself, which
 * keeps the form of HTML.
 */
export function readPastedText(plain: string, html: string) {
  const text = plain.trim();
  // What was copied from an editor has its form already.
  if (html.includes("data-pm-slice")) return { kind: "asCopied" } as const;
  if (text && (looksLikeMarkdownSource(text) || isPreWrappedClipboardHtml(html))) {
    return { kind: "markdown", markdown: unwrapIndentedOrderedLists(plain) } as const;
  }
  const bvid = RICH_HTML_TAG_RE.test(html) ? null : parseBilibiliBv(text);
  return bvid ? ({ kind: "video", bvid } as const) : ({ kind: "asCopied" } as const);
}

export function pictureOnClipboard({ items }: DataTransfer) {
  const pictures = [...items].filter(({ type }) => type.startsWith("image/"));
  return pictures.map((item) => item.getAsFile()).find((file) => file !== null);
}

function insertMarkdown({ schema, view, state }: Editor, markdown: string) {
  const blocks = readBlocks(markdown, true).map(({ content }) => schema.nodeFromJSON(content));
  // Words at the ends go on with the paragraph that they are put into.
  const isOpen = (block: Node | undefined) => (block?.type.name === "paragraph" ? 1 : 0);
  const slice = new Slice(Fragment.from(blocks), isOpen(blocks[0]), isOpen(blocks.at(-1)));
  const paste = state.tr.replaceSelection(slice);
  selectionToInsertionEnd(paste, 0, -1);
  view.dispatch(paste.scrollIntoView());
}

/** Answers whether it has taken the text; else the editor does. */
export function pasteText(editor: Editor, clipboard: DataTransfer) {
  const { state } = editor;
  // In code every character stays what it is, and a cell has no room for blocks.
  if (state.selection.$from.parent.type.spec.code || isInTable(state)) return false;
  const pasted = readPastedText(clipboard.getData("text/plain"), clipboard.getData("text/html"));
  if (pasted.kind === "markdown") insertMarkdown(editor, pasted.markdown);
  if (pasted.kind === "video") editor.commands.insertBilibiliEmbed({ bvid: pasted.bvid });
  return pasted.kind !== "asCopied";
}
