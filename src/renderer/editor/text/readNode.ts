import type { JSONContent } from "@tiptap/core";
import type {
  BlockContent,
  Definition,
  DefinitionContent,
  Image,
  ImageReference,
  Link,
  LinkReference,
  List,
  ListItem,
  PhrasingContent,
  RootContent,
  Table,
} from "mdast";
import { gfmToMarkdown } from "mdast-util-gfm";
import { mathToMarkdown } from "mdast-util-math";
import { toMarkdown } from "mdast-util-to-markdown";
import { tagsIn } from "@/renderer/kit/tags";
import { CHINESE_LINE_END } from "@/renderer/markdown/lines";
import { MARK_OF_TAG } from "../nodes/source";

type Mark = NonNullable<JSONContent["marks"]>[number];

/** Links that name their address elsewhere in the text find it here. */
type Targets = Definition[];

const IN_BRACKETS = /(<!--[\s\S]*?-->|<\/?[a-z][^<>]*>)/i;

/** Whether a piece of HTML is no words. */
const isMarkup = (piece: string) => IN_BRACKETS.test(piece) && tagsIn(piece).length > 0;

const textOf = (text: string, marks: Mark[] = []): JSONContent => ({ type: "text", text, marks });

/** A line's end within a paragraph reads as a space, if as anything, and is written as it was. */
function readWords(value: string, marks: Mark[]) {
  const unseen = [...value.matchAll(CHINESE_LINE_END)].map(({ index }) => index);
  return [...value.matchAll(/\n|[^\n]+/g)].map(({ 0: piece, index }) => {
    if (piece !== "\n") return textOf(piece, marks);
    const lineEnd = { type: "lineEnd", attrs: { isSeen: !unseen.includes(index) } };
    return textOf(" ", [...marks, lineEnd]);
  });
}

/** Where a link or picture leads; one that names its target elsewhere is written so again. */
function targetOf(node: Link | Image | LinkReference | ImageReference, targets: Targets) {
  if (!("identifier" in node)) return { address: node.url, title: node.title };
  const { identifier, label, referenceType } = node;
  const target = targets.find((definition) => definition.identifier === identifier);
  const address = target?.url ?? "";
  return {
    address,
    title: target?.title,
    reference: { address, names: { identifier, label, referenceType } },
  };
}

function readInline(nodes: PhrasingContent[], targets: Targets, marks: Mark[] = []): JSONContent[] {
  let tagged: Mark[] = [];
  return nodes.flatMap((node): JSONContent[] => {
    const all = [...marks, ...tagged];
    const readWithin = (children: PhrasingContent[], mark: Mark) => {
      const isMarked = all.some(({ type }) => type === mark.type);
      return readInline(children, targets, isMarked ? all : [...all, mark]);
    };

    switch (node.type) {
      case "text":
        return readWords(node.value, all);
      case "strong":
        return readWithin(node.children, { type: "bold" });
      case "emphasis":
        return readWithin(node.children, {
          type: MARK_OF_TAG[node.data?.hName ?? ""] ?? "italic",
        });
      case "delete":
        return readWithin(node.children, { type: "strike" });
      case "inlineCode":
        return [textOf(node.value, [...all, { type: "code" }])];
      case "inlineMath": {
        const dollars = node.data?.hProperties?.className?.toString() === "language-math" ? 2 : 1;
        const fence = "$".repeat(dollars);
        return readWords(fence + node.value + fence, all);
      }
      case "break":
        return [{ type: "hardBreak", attrs: node.data, marks: all }];
      case "link":
      case "linkReference": {
        const { address, ...attrs } = targetOf(node, targets);
        return readWithin(node.children, { type: "link", attrs: { href: address, ...attrs } });
      }
      case "image":
      case "imageReference": {
        const { address, ...attrs } = targetOf(node, targets);
        return [
          { type: "inlineImage", attrs: { src: address, alt: node.alt, ...attrs }, marks: all },
        ];
      }
      case "footnoteReference":
        return [textOf(`[^${node.label ?? node.identifier}]`, all)];
      case "html": {
        const [, slash, tag = ""] = /^<(\/?)([a-z]+)>$/.exec(node.value) ?? [];
        const type = MARK_OF_TAG[tag];
        if (type) {
          tagged = tagged.filter((mark) => mark.type !== type);
          if (!slash) tagged.push({ type });
          return [];
        }
        return [textOf(node.value, [...all, { type: "source" }])];
      }
      default:
        return [];
    }
  });
}

/** A block that the editor has no form for: its source is shown and edited as it is. */
export function readSource(source: string, isHidden = false): JSONContent {
  const pieces = isHidden ? [source] : source.split(IN_BRACKETS);
  const content = pieces
    .filter((piece) => piece !== "")
    .map((piece) => textOf(piece, isHidden || isMarkup(piece) ? [{ type: "source" }] : []));
  return { type: "sourceBlock", content };
}

/** Notes hold whatever a text can hold. */
const wholeDialect = { extensions: [gfmToMarkdown(), mathToMarkdown()] };

/** Without its fences: who has one of them in sight would sooner or later open it to the text. */
const readFormula = (tex: string): JSONContent => ({
  type: "sourceBlock",
  attrs: { isFormula: true },
  content: tex ? [textOf(tex)] : [],
});

function readItem(item: ListItem, targets: Targets): JSONContent {
  const blocks = item.children.flatMap((child) => readNode(child, targets));
  // The editor's items begin with a paragraph.
  if (blocks[0]?.type !== "paragraph") blocks.unshift({ type: "paragraph" });
  const isTask = typeof item.checked === "boolean";
  return {
    type: isTask ? "taskItem" : "listItem",
    attrs: { spread: item.spread ?? false, ...(isTask && { checked: item.checked }) },
    content: blocks,
  };
}

/** The editor keeps tasks and other items in lists of their own. */
function readList({ ordered, start, spread, children }: List, targets: Targets): JSONContent[] {
  const lists: JSONContent[] = [];
  for (const [index, child] of children.entries()) {
    const item = readItem(child, targets);
    const type = item.type === "taskItem" ? "taskList" : ordered ? "orderedList" : "bulletList";
    const last = lists.at(-1);
    if (last?.type === type) last.content?.push(item);
    else {
      const number = ordered ? (start ?? 1) + index : null;
      lists.push({ type, attrs: { start: number, spread: spread ?? false }, content: [item] });
    }
  }
  return lists;
}

function readTable({ align, children }: Table, targets: Targets): JSONContent {
  // Rows come one by one, and may have fewer or more cells than their table has columns.
  const width = align?.length || Math.max(...children.map((row) => row.children.length));
  return {
    type: "table",
    content: children.map((row, line) => ({
      type: "tableRow",
      content: Array.from({ length: width }, (_, column) => ({
        type: line === 0 ? "tableHeader" : "tableCell",
        attrs: { align: align?.[column] ?? null },
        content: [
          { type: "paragraph", content: readInline(row.children[column]?.children ?? [], targets) },
        ],
      })),
    })),
  };
}

/** As `readNode`, for a block that stands in none other: there a picture alone is a block, too. */
export function readOuterNode(node: RootContent, targets?: Targets) {
  const [image, ...others] = node.type === "paragraph" ? node.children : [];
  if (image?.type !== "image" || others.length > 0) return readNode(node, targets);
  return [{ type: "image", attrs: { src: image.url, alt: image.alt, title: image.title } }];
}

/** What the editor holds for a block of a text; for a list of tasks and other items, several. */
export function readNode(
  node: RootContent | BlockContent | DefinitionContent,
  targets: Targets = [],
): JSONContent[] {
  switch (node.type) {
    case "paragraph":
      return [{ type: "paragraph", content: readInline(node.children, targets) }];
    case "heading":
      return [
        {
          type: "heading",
          attrs: { level: node.depth },
          content: readInline(node.children, targets),
        },
      ];
    case "blockquote": {
      const content = node.children.flatMap((child) => readNode(child, targets));
      return [
        { type: "blockquote", content: content.length > 0 ? content : [{ type: "paragraph" }] },
      ];
    }
    case "list":
      return readList(node, targets);
    case "table":
      return [readTable(node, targets)];
    case "code": {
      const language = [node.lang, node.meta].filter(Boolean).join(" ") || null;
      const content = node.value ? [textOf(node.value)] : [];
      return [{ type: "codeBlock", attrs: { language }, content }];
    }
    case "thematicBreak":
      return [{ type: "horizontalRule" }];
    case "html":
      return [readSource(node.value)];
    case "math":
      return [readFormula(node.value)];
    case "definition":
    case "footnoteDefinition":
      return [readSource(toMarkdown(node, wholeDialect).trimEnd(), node.type === "definition")];
    default:
      return [];
  }
}
