import { Extension } from "@tiptap/core";
import { isHistoryTransaction } from "@tiptap/pm/history";
import type { Node } from "@tiptap/pm/model";
import { Plugin, type Transaction } from "@tiptap/pm/state";
import { Mapping } from "@tiptap/pm/transform";

export const isList = ({ type }: Node) => type.name.endsWith("List");

/** Where something was taken away and nothing put in its place, from the end of the text on. */
function emptiedPlaces(changes: readonly Transaction[]) {
  const mapping = new Mapping(changes.flatMap((change) => change.mapping.maps));
  const places = new Set<number>();
  for (const [index, map] of mapping.maps.entries()) {
    map.forEach((_from, _to, start, end) => {
      if (start === end) places.add(mapping.slice(index + 1).map(start));
    });
  }
  return [...places].sort((one, next) => next - one);
}

/**
 * Makes one list of two between which nothing stands any more, such as an item that has gone on with
 * the one above it. The numbers of those below would begin anew.
 */
export const JoinedLists = Extension.create({
  name: "joinedLists",
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction(changes, _last, { doc, tr }) {
        if (changes.some(isHistoryTransaction)) return null;
        for (const place of emptiedPlaces(changes)) {
          const { nodeBefore: above, nodeAfter: below } = doc.resolve(place);
          const areAlike =
            above?.type === below?.type && above?.attrs.marker === below?.attrs.marker;
          if (above && areAlike && isList(above)) tr.join(place);
        }
        return tr.docChanged ? tr : null;
      },
    }),
  ],
});
