import type { Editor } from "@tiptap/core";
import type { Node, ResolvedPos } from "@tiptap/pm/model";
import { EditorState, Selection, type Transaction } from "@tiptap/pm/state";
import { beginningOfText, originsOf } from "@/renderer/markdown/changedParts";

const contentOf = (node: Node) => JSON.stringify(node);

const kindOf = ({ type, attrs, marks }: Node) => JSON.stringify([type.name, attrs, marks]);

const beginningOf = (node: Node) =>
  kindOf(node) + beginningOfText(node.textBetween(0, node.content.size, "\n"));

/** Lists, tables and the like go on as they are, whatever has changed in them. */
const frameOf = (node: Node) => (node.inlineContent ? contentOf(node) : kindOf(node));

/** A paragraph that nothing tells from the others is the one that stood in its place. */
const likenesses = [contentOf, beginningOf, frameOf, kindOf];

/** What the next version has in place of what stands in the last one between `from` and `to`. */
export function changeBetween(last: Node, next: Node) {
  const from = last.content.findDiffStart(next.content);
  const to = last.content.findDiffEnd(next.content);
  if (from === null || !to) return null;
  // Of equal letters side by side, both ends may count the same one.
  const shared = Math.max(0, from - Math.min(to.a, to.b));
  return { from, to: to.a + shared, nextTo: to.b + shared };
}

/** Makes the words of one paragraph, which begin at `start`, those of another. */
function turnWords(changes: Transaction, last: Node, next: Node, start: number) {
  const change = changeBetween(last, next);
  if (!change) return;
  const { from, to, nextTo } = change;
  changes.replaceWith(start + from, start + to, next.content.cut(from, nextTo));
}

/** Makes one node, whose content begins at `start`, another, and touches nothing that both have. */
function turnInto(changes: Transaction, last: Node, next: Node, start: number) {
  if (last.eq(next)) return;
  if (last.inlineContent) return turnWords(changes, last, next, start);
  const placeOf = (index: number) =>
    last.children.slice(0, index).reduce((place, part) => place + part.nodeSize, start);
  const origins = originsOf(next.children, last.children, likenesses);
  let [end, lastEnd] = [next.childCount, last.childCount];
  // From the end: what stands before a change keeps its place.
  for (let index = end - 1; index >= -1; index -= 1) {
    const origin = index < 0 ? -1 : origins[index];
    if (origin === undefined) continue;
    const news = next.children.slice(index + 1, end);
    changes.replaceWith(placeOf(origin + 1), placeOf(lastEnd), news);
    const [part, lastPart] = [next.maybeChild(index), last.maybeChild(origin)];
    if (part && lastPart) turnInto(changes, lastPart, part, placeOf(origin) + 1);
    [end, lastEnd] = [index, origin];
  }
}

/** The next place in words: the first letter typed would replace a selected picture. */
const inWords = (place: ResolvedPos) =>
  Selection.findFrom(place, 1, true) ?? Selection.findFrom(place, -1, true) ?? undefined;

/**
 * Puts another text into the editor. What was done to the last one cannot be undone any more. The
 * cursor stays with its words, and what both texts have stays where it is read.
 */
export function openDocument(editor: Editor, doc: Node) {
  const { plugins, selection, tr: changes } = editor.state;
  turnInto(changes, changes.doc, doc, 0);
  // One by one: of several changes at once, the view draws anew what stands between them.
  for (const [made, doc] of [...changes.docs, changes.doc].entries()) {
    const place = doc.resolve(changes.mapping.slice(0, made).map(selection.from, -1));
    editor.view.updateState(EditorState.create({ doc, plugins, selection: inWords(place) }));
  }
  // Tells those who follow the editor. One of them adds an empty line where there is none to write in.
  editor.view.dispatch(editor.state.tr.setMeta("addToHistory", false));
  const { tr } = editor.state;
  const words = inWords(tr.selection.$from);
  if (words) editor.view.dispatch(tr.setSelection(words));
}
