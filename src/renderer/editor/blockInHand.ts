import { Extension } from "@tiptap/core";
import { Plugin } from "@tiptap/pm/state";
import { Decoration, DecorationSet } from "@tiptap/pm/view";

/**
 * Marks the blocks that are written in, from the outermost to the line. Others are laid out once they
 * come into sight; in a new line that is not yet, the next letters would come before the first one.
 * In a text to read none is marked: a quick press would miss the link in a block that changes under it.
 */
export const BlockInHand = Extension.create({
  name: "blockInHand",
  addProseMirrorPlugins() {
    const { editor } = this;
    return [
      new Plugin({
        props: {
          decorations({ doc, selection: { $head } }) {
            if (!editor.isEditable) return null;
            const depths = Array.from({ length: $head.depth }, (_, depth) => depth + 1);
            const blocks = depths.map((depth) =>
              Decoration.node($head.before(depth), $head.after(depth), { class: "is-in-hand" }),
            );
            return DecorationSet.create(doc, blocks);
          },
        },
      }),
    ];
  },
});
