// @vitest-environment happy-dom
import type { Editor } from "@tiptap/core";
import { act, useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { afterEach, beforeEach, expect, test } from "vitest";
import { DocumentRichEditor as PlainEditor } from "@/renderer/docs/DocumentRichEditor";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { DocumentRichEditor } from "./DocumentRichEditor";
import { DocumentRevisionContext } from "./revisions/documentRevision";

let root: Root;
let reported: string[];
let setValue: (value: string) => void;

beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  reported = [];
});
afterEach(() => act(() => root.unmount()));

const opened = () =>
  (document.querySelector(".tiptap") as unknown as { editor: Editor } & HTMLElement).editor;

function Owner({ editor: Component }: { editor: typeof PlainEditor }) {
  const [value, change] = useState("One\n\n* two\n\n<!-- meta -->\nnotes");
  setValue = change;
  function onChange(markdown: string) {
    reported.push(markdown);
    change(markdown);
  }
  return (
    <LocaleProvider>
      <MemoryRouter>
        <Component value={value} onChange={onChange} />
      </MemoryRouter>
    </LocaleProvider>
  );
}

test.each([
  ["an event", DocumentRichEditor],
  ["a document", PlainEditor],
])(
  "the editor of %s reports edits alone, and takes over only what it has not written",
  async (_, editor) => {
    await act(async () => root.render(<Owner editor={editor} />));
    expect(reported).toEqual([]);
    expect(opened().can().undo()).toBe(false);

    await act(async () => opened().commands.insertContentAt(1, "Q"));
    expect(reported).toEqual(["QOne\n\n* two\n\n<!-- meta -->\nnotes"]);
    expect(opened().can().undo()).toBe(true);

    // Also under the hands of whoever has just discarded the text.
    await act(async () => opened().view.focus());
    await act(async () => setValue("Other"));
    expect(opened().getText()).toBe("Other");
    expect(opened().can().undo()).toBe(false);
    expect(reported).toHaveLength(1);
  },
);

test("a revision under review is marked in its document, and a press selects a change", async () => {
  const selected: string[] = [];
  const hunk = (id: string, startOffset: number, endOffset: number, after: string) => ({
    id,
    startOffset,
    endOffset,
    after,
  });
  const revision = {
    activeRevision: { payload: { documentId: "doc" } },
    pendingHunks: [
      hunk("cut", 0, 3, ""),
      hunk("new", 3, 3, "plus"),
      hunk("none", 5, 5, ""),
      hunk("late", 90, 99, "end"),
      hunk("broken", -1, 2, "x"),
    ],
    selectedHunkId: null,
    setSelectedHunkId: (id: string) => selected.push(id),
  };
  const draw = (documentId: string) =>
    act(async () =>
      root.render(
        <LocaleProvider>
          <DocumentRevisionContext value={revision}>
            <DocumentRichEditor value={"One\n\ntwo"} onChange={() => {}} documentId={documentId} />
          </DocumentRevisionContext>
        </LocaleProvider>,
      ),
    );
  const marks = () =>
    [...document.querySelectorAll("[data-hunk-id]")].map(
      (mark) => `${mark.getAttribute("data-hunk-id")}: ${mark.textContent}`,
    );
  await draw("doc");
  expect(marks()).toEqual(["cut: One", "new: plus", "none: ∅", "late: end"]);
  await act(async () => document.querySelector<HTMLElement>("[data-hunk-id=cut]")?.click());
  expect(selected).toEqual(["cut"]);
  expect(document.querySelectorAll(".document-revision-hunk--selected")).toHaveLength(1);
  await draw("other");
  expect(marks()).toEqual([]);
});
