import type { Content, Editor } from "@tiptap/core";
import type { Transaction } from "@tiptap/pm/state";

export interface Range {
  from: number;
  to: number;
}

/**
 * Holds a place for something that is still on its way. The place moves along with what is typed
 * meanwhile, and nothing that was written since is replaced.
 */
export function holdPlace(editor: Editor, { from, to }: Range) {
  const selected = editor.state.doc.slice(from, to);
  let place = { from, to };

  function follow({ mapping }: Transaction) {
    place = { from: mapping.map(place.from, -1), to: mapping.map(place.to) };
  }
  const onTransaction = (change: {
    transaction: Transaction;
    appendedTransactions: Transaction[];
  }) => [change.transaction, ...change.appendedTransactions].forEach(follow);
  editor.on("transaction", onTransaction);

  return {
    /** What is inserted next stands behind it. */
    insert(content: Content) {
      const { doc } = editor.state;
      const to = Math.min(place.to, doc.content.size);
      const from = Math.min(place.from, to);
      const isAsSelected = doc.slice(from, to).eq(selected);
      editor.commands.insertContentAt(isAsSelected ? { from, to } : to, content, {
        updateSelection: false,
      });
    },
    release: () => editor.off("transaction", onTransaction),
  };
}
