import type { JSONContent } from "@tiptap/core";
import type { Definition } from "mdast";
import { continueText, drawnStretches, type Stretch } from "@/renderer/markdown/growingText";
import { BILIBILI_BLOCK_TOKEN_RE } from "../nodes/bilibiliEmbed";
import { readOuterNode, readSource } from "./readNode";

/** A block of the editor and the lines it was read from. The sources make the text again. */
interface ReadBlock {
  content: JSONContent;
  source: string;
  /** The lines of each item of a list or row of a table. */
  parts?: string[];
}

/** Blocks that keep their lines as they are. */
const SOURCES = ["html", "definition", "footnoteDefinition"];

function readStretch({ source, tree }: Stretch): JSONContent {
  const [block, ...targets] = tree.children;
  // What was too much for the parser has no position.
  if (block?.type === "paragraph" && !block.position) {
    const text = source.trim();
    return { type: "sourceBlock", content: text ? [{ type: "text", text }] : [] };
  }
  if (!block || SOURCES.includes(block.type)) {
    return readSource(source.trim(), block?.type === "definition");
  }
  return readOuterNode(block, targets as Definition[])[0] ?? readSource(source.trim());
}

/** Lines with a video stand by themselves wherever they are, except in code. */
function splitAtVideos({ source, tree }: Stretch): ReadBlock[] | null {
  const type = tree.children[0]?.type ?? "";
  if ([...SOURCES, "code", "math"].includes(type)) return null;
  let end = 0;
  const blocks = [...source.matchAll(BILIBILI_BLOCK_TOKEN_RE)].flatMap((token) => {
    const [lines, label, bvid] = token;
    const between = source.slice(end, token.index);
    const above = readBlocks(between, true);
    end = token.index + lines.length;
    const content = { type: "bilibiliEmbed", attrs: { label, bvid } };
    return [...above, { content, source: above.length > 0 ? lines : between + lines }];
  });
  const last = blocks.at(-1);
  if (!last) return null;
  const below = readBlocks(source.slice(end), true);
  if (below.length === 0) last.source += source.slice(end);
  return [...blocks, ...below];
}

const markerOf = (source: string) => /^\s*(?:\d+([.)])|([-+*]))/.exec(source)?.slice(1).join("");

/** Reads a text as the blocks of an editor, in the dialect of all other views. */
export function readBlocks(markdown: string, withVideos = false): ReadBlock[] {
  const blocks: ReadBlock[] = [];
  /** The list or table to which an item or a row may belong. */
  let openWhole: number | undefined;

  for (const stretch of drawnStretches(continueText(undefined, markdown, false))) {
    const split = withVideos && splitAtVideos(stretch);
    if (split) {
      blocks.push(...split);
      openWhole = undefined;
      continue;
    }
    const { source, whole, first } = stretch;
    const content = readStretch(stretch);
    const last = blocks.at(-1);
    // They come one by one. Tasks and other items of a list stand in lists of their own.
    if (last && first && first.key === openWhole && last.content.type === content.type) {
      // A row comes below an empty head.
      const added = content.content?.slice(whole?.type === "table" ? 1 : 0);
      last.content.content?.push(...(added ?? []));
      last.source += source;
      last.parts?.push(source);
      continue;
    }
    if (whole?.type === "list") {
      Object.assign(content.attrs ?? {}, { spread: whole.spread, marker: markerOf(source) });
    }
    blocks.push({ content, source, parts: whole && [source] });
    openWhole = first?.key;
  }
  return blocks;
}
