import { Extension } from "@tiptap/core";
import { Plugin } from "@tiptap/pm/state";
import { Decoration, DecorationSet } from "@tiptap/pm/view";

/**
 * Marks the block that is written in. Others are laid out once they come into sight; in a new line
 * that is not yet, the next letters would come before the first one.
 */
export const BlockInHand = Extension.create({
  name: "blockInHand",
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        decorations({ doc, selection: { $head } }) {
          if ($head.depth === 0) return null;
          const block = Decoration.node($head.before(1), $head.after(1), { class: "is-in-hand" });
          return DecorationSet.create(doc, [block]);
        },
      },
    }),
  ],
});
