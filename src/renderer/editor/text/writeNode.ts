import type { Node } from "@tiptap/pm/model";
import type { BlockContent, ListItem, Root, TableCell } from "mdast";
import { toMarkdown } from "mdast-util-to-markdown";
import { normalizeEscapedMarkdownEmphasis } from "@/renderer/markdown/sourceText";
import { formatBilibiliToken } from "@/renderer/markdown/videos/bilibili";
import { isList } from "../nodes/lists";
import { once } from "../once";
import { asWritten, markdownForm } from "./markdownForm";
import { readBlocks } from "./readBlocks";
import { hasMark, imageOf, wordsOf } from "./writeWords";

const itemOf = once((item: Node): ListItem => {
  const children = blocksOf(item);
  if (item.type.name === "taskItem") {
    const [first] = children;
    const box = asWritten(item.attrs.checked ? "[x] " : "[ ] ");
    if (first?.type === "paragraph") first.children.unshift(box);
    // Without anything behind it, it would be no box.
    else children.unshift({ type: "paragraph", children: [box, asWritten("&#x20;")] });
  }
  return { type: "listItem", spread: item.attrs.spread, children };
});

/** A cell has room for one line. */
function cellOf(cell: Node): TableCell {
  const { schema } = cell.type;
  const words = cell.children.flatMap((block, index) => [
    ...(index > 0 ? [schema.node("hardBreak")] : []),
    ...(block.type.name === "image" ? [schema.node("inlineImage", block.attrs)] : block.children),
  ]);
  return { type: "tableCell", children: wordsOf(schema.node("paragraph", null, words), true) };
}

function tableOf(table: Node): BlockContent {
  return {
    type: "table",
    align: table.firstChild?.children.map((cell) => cell.attrs.align),
    children: table.children.map((row) => ({
      type: "tableRow",
      children: row.children.map(cellOf),
    })),
  };
}

function blocksOf(parent: Node) {
  return parent.children
    .map(blockOf)
    .filter((block) => block.type !== "paragraph" || block.children.length > 0);
}

/** HTML with which a block begins takes in all that follows it, as it is written. */
function sourceOf(block: Node) {
  const { firstChild } = block;
  if (!firstChild || !hasMark(firstChild, "source")) return undefined;
  if (block.children.some(({ type }) => type.name === "inlineImage")) return undefined;
  const source = block.textBetween(0, block.content.size, null, "\n");
  const [read, ...others] = readBlocks(source);
  return read?.content.type === "sourceBlock" && others.length === 0 ? source : undefined;
}

function blockOf(block: Node): BlockContent {
  const { attrs, textContent } = block;
  switch (block.type.name) {
    case "heading":
      return { type: "heading", depth: attrs.level, children: wordsOf(block, true) };
    case "blockquote":
      return { type: "blockquote", children: blocksOf(block) };
    case "bulletList":
    case "taskList":
    case "orderedList":
      return {
        type: "list",
        ordered: block.type.name === "orderedList" || typeof attrs.start === "number",
        start: attrs.start,
        spread: attrs.spread,
        children: block.children.map(itemOf),
      };
    case "table":
      return tableOf(block);
    case "codeBlock": {
      const [lang, ...meta] = (attrs.language ?? "").split(" ");
      return { type: "code", lang, meta: meta.join(" "), value: textContent };
    }
    case "horizontalRule":
      return { type: "thematicBreak" };
    case "sourceBlock":
      return asWritten(attrs.isFormula ? `$$\n${textContent}\n$$` : textContent);
    case "bilibiliEmbed":
      return asWritten(attrs.bvid ? formatBilibiliToken(attrs.label, attrs.bvid) : "");
    case "image":
      return { type: "paragraph", children: [imageOf(block)] };
    default: {
      const source = sourceOf(block);
      return source ? asWritten(source) : { type: "paragraph", children: wordsOf(block) };
    }
  }
}

/** Writes a block of the editor as markdown, in the dialect of all other views. */
export function writeNode(block: Node) {
  const marker = block.attrs.marker ?? "";
  const bullet = /[-*+]/.test(marker) ? marker : "-";
  // By itself, a table would end marked Chinese words as if they were English.
  const text: Root = { type: "root", children: [blockOf(block)] };
  const written = toMarkdown(text, {
    ...markdownForm,
    bullet,
    // Right behind the sign of an item, a line of the same ones would go on with it.
    rule: bullet === "-" && isList(block) ? "*" : "-",
    bulletOrdered: marker === ")" ? ")" : ".",
  });
  return normalizeEscapedMarkdownEmphasis(written.replace(/\n$/, ""));
}
