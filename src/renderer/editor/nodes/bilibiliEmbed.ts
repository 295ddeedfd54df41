import { mergeAttributes, Node } from "@tiptap/core";
import { DEFAULT_VIDEO_LABEL } from "@/renderer/markdown/videos/bilibili";

declare module "@tiptap/core" {
  interface Commands<ReturnType> {
    bilibiliEmbed: {
      insertBilibiliEmbed(video: { bvid: string; label?: string }): ReturnType;
    };
  }
}

/** A line that holds a video and nothing else, with the empty lines below it. */
export const BILIBILI_BLOCK_TOKEN_RE =
  /^@\[([^\]]+)\]\(bilibili:(BV[0-9A-Za-z]{10})\)(?:\s*\n|\s*$(?![\s\S]))/gm;

/** Videos stand only between the blocks of a text: in a quote or an item, their lines are links. */
export const DocumentWithVideos = Node.create({
  name: "doc",
  topNode: true,
  content: "(block | bilibiliEmbed)+",
});

const CARD = "bilibili-embed-editor-card";

/** A video in an editor: a card in place of the player. */
export const BilibiliEmbed = Node.create({
  name: "bilibiliEmbed",
  atom: true,

  addAttributes: () => ({
    bvid: { default: null, parseHTML: (element) => element.dataset.bvid },
    label: {
      default: DEFAULT_VIDEO_LABEL,
      parseHTML: (element) => element.dataset.label ?? DEFAULT_VIDEO_LABEL,
    },
  }),

  parseHTML: () => [{ tag: 'div[data-bilibili-embed="true"][data-bvid]:not([data-bvid=""])' }],

  renderHTML({ node, HTMLAttributes }) {
    const { bvid, label } = node.attrs;
    const data = {
      "data-bilibili-embed": "true",
      "data-bvid": bvid ?? "",
      "data-label": label ?? DEFAULT_VIDEO_LABEL,
      class: CARD,
    };
    return [
      "div",
      mergeAttributes(HTMLAttributes, data),
      ["span", { class: `${CARD}__icon`, "aria-hidden": "true" }, "▶"],
      ["span", { class: `${CARD}__label` }, data["data-label"]],
      ["span", { class: `${CARD}__bvid` }, data["data-bvid"]],
    ];
  },

  addCommands() {
    return {
      insertBilibiliEmbed:
        ({ bvid, label = DEFAULT_VIDEO_LABEL }) =>
        ({ commands }) =>
          commands.insertContent({ type: this.name, attrs: { bvid, label } }),
    };
  },
});
