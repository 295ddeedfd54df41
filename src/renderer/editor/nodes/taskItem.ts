import { InputRule } from "@tiptap/core";
import { TaskItem } from "@tiptap/extension-list";
import type { NodeView } from "@tiptap/pm/view";

/** A box that is typed at the beginning of an item makes a task of it, as on a line of its own. */
export const TypedTaskItem = TaskItem.extend({
  addInputRules() {
    const { editor } = this;
    const inList = new InputRule({
      find: /^\[([ xX])\]\s$/,
      handler({ range, match, chain }) {
        if (!editor.isActive("listItem")) return null;
        const checked = match[1] !== " ";
        chain().deleteRange(range).toggleTaskList().updateAttributes("taskItem", { checked }).run();
      },
    });
    return [...(this.parent?.() ?? []), inList];
  },
  addNodeView() {
    const draw = this.parent?.();
    return (props) => {
      const item = draw?.(props) as NodeView;
      // The box bears the words as its name. Once more as a text, they would count as letters that
      // change before the cursor: it moves on when an input method drops a word.
      (item.dom as HTMLElement).querySelector("label > span")?.remove();
      return item;
    };
  },
}).configure({
  nested: true,
  a11y: { checkboxLabel: ({ firstChild }) => firstChild?.textContent || "…" },
});
