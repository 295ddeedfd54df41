import type { Image, Paragraph, Parent, PhrasingContent, Root, RootContent } from "mdast";
import { htmlMarkdownSchema } from "@/renderer/markdown/HtmlMarkdown";
import { keepLines } from "@/renderer/markdown/lines";
import { MENTION_TOKEN, parseMentionTokens } from "../mentions/tokens";
import { extractHostedCommentImages, HOSTED_IMAGE } from "./hostedImages";

const MENTION_SCHEME = "mention:";

/** Whom a link of a comment names; null for one that leads somewhere. */
export function mentionOfAddress(address: string) {
  const [, kind, id] = /^mention:(user|agent):(\w+)$/.exec(address) ?? [];
  return id ? { kind: kind as "user" | "agent", id } : null;
}

/** A mention or a picture of ours. Its name may hold whatever means something in markdown. */
const NAMED = new RegExp(`${MENTION_TOKEN.source}|${HOSTED_IMAGE.source}`, "g");

/** Signs that mean nothing stand for those that markdown is not to read, one for each. */
const COVER = 0xf0000;
const COVERED = /([\u{f0000}-\u{fffff}]+)/u;

export const coverNames = (body: string) =>
  body.replace(NAMED, (written) =>
    written.replace(/[\s\S]/g, (sign) => String.fromCodePoint(COVER + sign.charCodeAt(0))),
  );

const uncover = (text: string) =>
  text.replace(/[\u{f0000}-\u{fffff}]/gu, (sign) =>
    String.fromCharCode((sign.codePointAt(0) ?? 0) - COVER),
  );

function readName(written: string): PhrasingContent {
  const [mention] = parseMentionTokens(written);
  if (mention) {
    const { kind, id, label } = mention;
    const url = `${MENTION_SCHEME}${kind}:${id}`;
    return { type: "link", url, children: [{ type: "text", value: label }] };
  }
  const [image = { url: "", alt: "" }] = extractHostedCommentImages(written);
  return { type: "image", ...image };
}

/** Makes mentions and pictures of what was covered. In code it is text again. */
function readNames(node: RootContent): RootContent[] {
  if (node.type === "text") {
    return node.value.split(COVERED).flatMap((value, index): RootContent[] => {
      if (index % 2 === 1) return (uncover(value).match(NAMED) ?? []).map(readName);
      return value ? [{ type: "text", value }] : [];
    });
  }
  const { children, ...own } = node as Parent;
  const read = JSON.parse(JSON.stringify(own), (_key, value) =>
    typeof value === "string" ? uncover(value) : value,
  );
  return [children ? { ...read, children: children.flatMap(readNames) } : read];
}

const isImage = (node: PhrasingContent): node is Image => node.type === "image";
const isBlank = (node: PhrasingContent) =>
  node.type === "break" || (node.type === "text" && !node.value.trim());

/** The lines on which pictures stood leave none behind. */
function trimLines(nodes: PhrasingContent[]) {
  const isWord = (node: PhrasingContent) => !isBlank(node);
  const words = nodes.slice(nodes.findIndex(isWord), nodes.findLastIndex(isWord) + 1);
  const [first] = words;
  const last = words.at(-1);
  if (first?.type === "text") first.value = first.value.replace(/^\n+/, "");
  if (last?.type === "text") last.value = last.value.replace(/\n+$/, "");
  return words;
}

/** Pictures that follow one another. */
const gallery = (images: Image[]): Paragraph => ({
  type: "paragraph",
  data: { hName: "div", hProperties: { dataGallery: "true" } },
  children: images,
});

/** Takes the pictures out of the paragraphs: those with only blanks between them stand together. */
function gatherPictures(blocks: RootContent[]) {
  const gathered: RootContent[] = [];
  let images: Image[] = [];
  const endGallery = () => {
    if (images.length > 0) gathered.push(gallery(images));
    images = [];
  };
  for (const block of blocks) {
    if (block.type !== "paragraph" || !block.children.some(isImage)) {
      endGallery();
      gathered.push(block);
      continue;
    }
    let words: PhrasingContent[] = [];
    const endWords = () => {
      if (!words.every(isBlank)) {
        endGallery();
        gathered.push({ type: "paragraph", children: trimLines(words) });
      }
      words = [];
    };
    for (const node of block.children) {
      if (isImage(node)) {
        endWords();
        images.push(node);
      } else words.push(node);
    }
    endWords();
  }
  endGallery();
  return gathered;
}

/** What comments have beyond other texts: mentions, their own lines, and pictures in galleries. */
export function remarkComment() {
  return (tree: Root) => {
    tree.children = gatherPictures(tree.children.flatMap(readNames));
    // Whoever writes a comment sees where its lines end.
    keepLines(tree);
  };
}

const { attributes, protocols } = htmlMarkdownSchema;

export const commentSchema = {
  ...htmlMarkdownSchema,
  attributes: { ...attributes, div: [...(attributes?.div ?? []), "dataGallery"] },
  protocols: {
    ...protocols,
    href: [...(protocols?.href ?? []), MENTION_SCHEME.slice(0, -1)],
  },
};
