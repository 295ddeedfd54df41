import { Extension } from "@tiptap/core";
import type { ResolvedPos } from "@tiptap/pm/model";
import { Plugin, PluginKey } from "@tiptap/pm/state";
import { Decoration, DecorationSet } from "@tiptap/pm/view";

/** A place in the line that the cursor has left last. */
const lineLeft = new PluginKey<number>("lineLeft");

/** Marks the blocks around a place, from the one below `depth` to the line. */
const markBlocks = (place: ResolvedPos, depth = 0) =>
  Array.from({ length: place.depth - depth }, (_, index) => {
    const block = depth + index + 1;
    return Decoration.node(place.before(block), place.after(block), { class: "is-in-hand" });
  });

/**
 * Marks the blocks that are written in. Others are laid out once they come into sight; in a new line
 * that is not yet, the next letters would come before the first one. Nor could a quick key lead back
 * into the line that has just been left: the cursor would be gone, with all that is typed then.
 * In a text to read none is marked: a quick press would miss the link in a block that changes under it.
 */
export const BlockInHand = Extension.create({
  name: "blockInHand",
  addProseMirrorPlugins() {
    const { editor } = this;
    return [
      new Plugin({
        key: lineLeft,
        state: {
          init: () => 0,
          apply({ doc, mapping, selection }, left, { selection: last }) {
            const before = mapping.map(last.head);
            return doc.resolve(before).sameParent(selection.$head) ? mapping.map(left) : before;
          },
        },
        props: {
          decorations(state) {
            if (!editor.isEditable) return null;
            const { $head } = state.selection;
            const left = state.doc.resolve(lineLeft.getState(state) ?? 0);
            return DecorationSet.create(state.doc, [
              ...markBlocks($head),
              ...markBlocks(left, $head.sharedDepth(left.pos)),
            ]);
          },
        },
      }),
    ];
  },
});
