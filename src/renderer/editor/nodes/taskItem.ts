import { InputRule } from "@tiptap/core";
import { TaskItem } from "@tiptap/extension-list";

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
}).configure({
  nested: true,
  a11y: { checkboxLabel: ({ firstChild }) => firstChild?.textContent || "…" },
});
