import { type Editor, findParentNode, findParentNodeClosestToPos, InputRule } from "@tiptap/core";
import { HorizontalRule } from "@tiptap/extension-horizontal-rule";
import { Table } from "@tiptap/extension-table";
import { Fragment, type Node, Slice } from "@tiptap/pm/model";
import { Plugin, Selection, TextSelection } from "@tiptap/pm/state";
import { isInTable } from "@tiptap/pm/tables";
import type { EditorView } from "@tiptap/pm/view";
import { once } from "../once";

/** What is pasted into a cell as the cell can hold it; any other block would tear the table apart. */
export function fitIntoCell(pasted: Slice) {
  const { firstChild } = pasted.content;
  if (!firstChild || firstChild.type.spec.tableRole) return pasted;
  const { schema } = firstChild.type;
  const lines: Node[] = [];
  pasted.content.descendants((node) => {
    if (node.type.name === "codeBlock") {
      const code = schema.mark("code");
      const written = node.textContent.split("\n").filter((line) => line !== "");
      lines.push(
        ...written.map((line) => schema.node("paragraph", null, schema.text(line, [code]))),
      );
    } else if (node.isTextblock) lines.push(schema.node("paragraph", null, node.content));
    else if (node.type.name === "image") lines.push(node);
    return !node.isTextblock;
  });
  if (lines.length === 0) return pasted;
  const isOpen = (line: Node | undefined) => (line?.isTextblock ? 1 : 0);
  return new Slice(Fragment.from(lines), isOpen(lines[0]), isOpen(lines.at(-1)));
}

/** How much room the words of a cell ask for, in steps, so that few letters move the columns. */
const widthOf = once((cell: Node) => {
  const wide = cell.textContent.match(/[\u2e80-\uffff]/g)?.length ?? 0;
  return Math.min(Math.ceil((cell.textContent.length + wide) / 8), 5) || 1;
});

/**
 * Gives the columns their widths by what they hold. Rows that need not know each other can be laid out
 * one by one: in a long table the browser would measure every cell again with each letter.
 */
function columnsOf(table: Node) {
  const widths: number[] = [];
  table.forEach((row) => {
    row.forEach((cell, _, column) => {
      widths[column] = Math.max(widths[column] ?? 0, widthOf(cell));
    });
  });
  return widths.map((width) => `minmax(7rem, ${width}fr)`).join(" ");
}

/** A selection that has begun outside a table goes on behind it. Else only cells would be left of it. */
function selectOverTable({ state, dispatch }: EditorView, { key, shiftKey }: KeyboardEvent) {
  const { $anchor, $head, anchor } = state.selection;
  const table = findParentNodeClosestToPos($head, ({ type }) => type.name === "table");
  if (!shiftKey || !key.startsWith("Arrow") || !table) return false;
  const end = table.pos + table.node.nodeSize;
  if ($anchor.pos > table.pos && $anchor.pos < end) return false;
  const side = /Down|Right/.test(key) ? 1 : -1;
  const { head } = Selection.near(state.doc.resolve(side > 0 ? end : table.pos), side);
  const selection = TextSelection.create(state.doc, anchor, head);
  dispatch(state.tr.setSelection(selection).scrollIntoView());
  return true;
}

export const WholeTable = Table.extend({
  addNodeView: () => (props) => {
    const dom = document.createElement("table");
    const contentDOM = dom.createTBody();
    function update(table: Node) {
      if (table.type !== props.node.type) return false;
      dom.style.setProperty("--columns", columnsOf(table));
      return true;
    }
    update(props.node);
    return { dom, contentDOM, update };
  },
  addProseMirrorPlugins() {
    const cells = new Plugin({
      props: {
        handleKeyDown: selectOverTable,
        transformPasted: (pasted, { state }) => (isInTable(state) ? fitIntoCell(pasted) : pasted),
      },
    });
    return [cells, ...(this.parent?.() ?? [])];
  },
});

/** What has no room in a cell goes below the table, if the selection is in one. */
export function leaveTable({ state, view }: Editor) {
  const table = findParentNode(({ type }) => type.name === "table")(state.selection);
  if (!table) return;
  const end = table.pos + table.node.nodeSize;
  const change = state.tr.insert(end, state.schema.node("paragraph"));
  view.dispatch(change.setSelection(TextSelection.create(change.doc, end + 1)));
}

/** In a cell three dashes stand for nothing to tell, and for no line through the text. */
export const LineBetweenBlocks = HorizontalRule.extend({
  addInputRules() {
    const { editor } = this;
    return (this.parent?.() ?? []).map(
      ({ find, handler }) =>
        new InputRule({
          find,
          handler: (typed) => (editor.isActive("table") ? null : handler(typed)),
        }),
    );
  },
});
