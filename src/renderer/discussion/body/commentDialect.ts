import type { Image, Paragraph, Parent, PhrasingContent, Root, RootContent } from "mdast";
import { htmlMarkdownSchema } from "@/renderer/markdown/HtmlMarkdown";

const MENTION_SCHEME = "mention:";

/** Whom a link of a comment names; null for one that leads somewhere. */
export function mentionOfAddress(address: string) {
  const [, kind, id] = /^mention:(user|agent):(\w+)$/.exec(address) ?? [];
  return id ? { kind: kind as "user" | "agent", id } : null;
}

/** A mention is an "@" before a link whose address is an id. */
function joinMentions({ children }: Parent) {
  for (const [index, child] of children.entries()) {
    if ("children" in child) joinMentions(child);
    const before = children[index - 1];
    if (child.type !== "link" || before?.type !== "text" || !before.value.endsWith("@")) continue;
    if (!/^(?:user:[A-Za-z0-9]+|agent:\w+)$/.test(child.url)) continue;
    before.value = before.value.slice(0, -1);
    child.url = MENTION_SCHEME + child.url;
  }
}

/** Whoever writes a comment sees where its lines end. */
function keepLines(parent: Parent) {
  parent.children = parent.children.flatMap((child): RootContent[] => {
    if ("children" in child) keepLines(child);
    if (child.type !== "text" || !child.value.includes("\n")) return [child];
    return child.value.split("\n").flatMap((value, index): RootContent[] => {
      const line = { type: "text", value } as const;
      return index === 0 ? [line] : [{ type: "break" }, line];
    });
  });
}

const isImage = (node: PhrasingContent): node is Image => node.type === "image";
const isBlank = (node: PhrasingContent) => node.type === "text" && !node.value.trim();

/** The lines on which pictures stood leave none behind. */
function trimLines(words: PhrasingContent[]) {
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
    joinMentions(tree);
    tree.children = gatherPictures(tree.children);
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
