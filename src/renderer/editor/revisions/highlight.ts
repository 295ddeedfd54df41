import { Extension } from "@tiptap/core";
import type { Node } from "@tiptap/pm/model";
import { Plugin, PluginKey } from "@tiptap/pm/state";
import { Decoration, DecorationSet } from "@tiptap/pm/view";
import type { DocumentRevision, DocumentRevisionHunk } from "./documentRevision";

/** A change whose place in the document is known. */
interface PlacedHunk extends Pick<DocumentRevisionHunk, "id" | "after" | "reason"> {
  from: number;
  to: number;
}

interface RevisionHighlightState {
  hunks: (DocumentRevisionHunk | PlacedHunk)[];
  selectedHunkId: string | null;
}

/** A transaction that carries a state, or null, under this key replaces the marks. */
export const revisionHighlightKey = new PluginKey<RevisionHighlightState | null>(
  "documentRevisionEditorHighlight",
);

/** What to mark in a document; null when no change to it is under review. */
export function highlightOf(
  revision: DocumentRevision | null,
  documentId: string | undefined,
): RevisionHighlightState | null {
  if (!revision || revision.pendingHunks.length === 0) return null;
  if (!documentId || revision.activeRevision?.payload.documentId !== documentId) return null;
  return { hunks: revision.pendingHunks, selectedHunkId: revision.selectedHunkId };
}

/** Where the character with this number stands; the end of the document for later ones. */
function charOffsetToDocPos(doc: Node, offset: number) {
  let passed = 0;
  let found: number | undefined;
  doc.descendants((node, place) => {
    const length = node.text?.length ?? 0;
    if (found === undefined && offset < passed + length) found = place + offset - passed;
    passed += length;
    return found === undefined;
  });
  return found ?? doc.content.size;
}

function placeHunk(doc: Node, hunk: DocumentRevisionHunk | PlacedHunk) {
  if ("from" in hunk) return hunk;
  const { startOffset, endOffset } = hunk;
  if (startOffset < 0 || endOffset < startOffset) return null;
  return { from: charOffsetToDocPos(doc, startOffset), to: charOffsetToDocPos(doc, endOffset) };
}

const CLASS = "document-revision-hunk";

function decorate(doc: Node, hunk: DocumentRevisionHunk | PlacedHunk, isSelected: boolean) {
  const { id, after } = hunk;
  const place = placeHunk(doc, hunk);
  if (!place) return [];
  const { from, to } = place;
  const attributes = (kind: string) => ({
    class: `${CLASS}-${kind}${isSelected ? ` ${CLASS}--selected` : ""}`,
    "data-hunk-id": id,
    role: kind === "ins" ? "insertion" : "deletion",
    title: hunk.reason?.trim() ?? "",
  });
  const mark = (place: number, side: number, key: string, kind: string, text: string) =>
    Decoration.widget(
      place,
      () => {
        const element = document.createElement("span");
        for (const [name, value] of Object.entries(attributes(kind))) {
          if (value) element.setAttribute(name, value);
        }
        element.textContent = text;
        return element;
      },
      { side, key: `${key}-${id}-${isSelected}` },
    );

  const marks: Decoration[] = [];
  if (to > from) marks.push(Decoration.inline(from, to, attributes("del")));
  if (after) marks.push(mark(to, 1, "revision-ins", "ins", after));
  else if (to <= from) {
    marks.push(mark(from, -1, "revision-del-empty", `del ${CLASS}-del--empty`, "∅"));
  }
  return marks;
}

function buildDecorations(doc: Node, state: RevisionHighlightState | null | undefined) {
  const marks = (state?.hunks ?? []).flatMap((hunk) =>
    decorate(doc, hunk, hunk.id === state?.selectedHunkId),
  );
  return DecorationSet.create(doc, marks);
}

/** Marks in the text what a revision would change. The text itself stays as it is. */
export const createDocumentRevisionEditorHighlightExtension = (select: (hunkId: string) => void) =>
  Extension.create({
    name: "documentRevisionEditorHighlight",
    addProseMirrorPlugins: () => [
      new Plugin<RevisionHighlightState | null>({
        key: revisionHighlightKey,
        state: {
          init: () => null,
          apply: (transaction, state) => {
            const next = transaction.getMeta(revisionHighlightKey);
            return next === undefined ? state : next;
          },
        },
        props: {
          decorations: (state) => buildDecorations(state.doc, revisionHighlightKey.getState(state)),
          handleDOMEvents: {
            click(view, event) {
              const { target } = event;
              const state = revisionHighlightKey.getState(view.state);
              const marked = target instanceof Element ? target.closest("[data-hunk-id]") : null;
              const selectedHunkId = marked?.getAttribute("data-hunk-id");
              if (!state || !selectedHunkId) return false;
              // Also where it stands in a link.
              event.preventDefault();
              select(selectedHunkId);
              const next = { ...state, selectedHunkId };
              view.dispatch(view.state.tr.setMeta(revisionHighlightKey, next));
              return true;
            },
          },
        },
      }),
    ],
  });
