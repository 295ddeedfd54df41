import { Extension } from "@tiptap/core";
import { Code } from "@tiptap/extension-code";
import { Heading } from "@tiptap/extension-heading";
import { Link } from "@tiptap/extension-link";
import { TaskList } from "@tiptap/extension-list";
import { TableCell, TableHeader, TableRow } from "@tiptap/extension-table";
import { isHistoryTransaction } from "@tiptap/pm/history";
import { Plugin } from "@tiptap/pm/state";
import StarterKit from "@tiptap/starter-kit";
import { BARE_ADDRESS } from "@/renderer/markdown/addresses";
import { BlockInHand } from "./blockInHand";
import { BilibiliEmbed, DocumentWithVideos } from "./nodes/bilibiliEmbed";
import { ColouredCodeBlock } from "./nodes/colouredCodeBlock";
import { DesktopAuthenticatedImage, InlineImage } from "./nodes/image";
import { JoinedLists } from "./nodes/lists";
import { LineEnd, Lowered, Raised, Source, SourceBlock } from "./nodes/source";
import { LineBetweenBlocks, WholeTable } from "./nodes/table";
import { TypedTaskItem } from "./nodes/taskItem";
import { Pasting } from "./pasting";
import { TypedMarks } from "./typedMarks";

/** Deeper headings come with texts and stay what they are; nobody makes new ones. */
const ShallowHeading = Heading.extend({
  parseHTML: () => [1, 2, 3, 4, 5, 6].map((level) => ({ tag: `h${level}`, attrs: { level } })),
  renderHTML: ({ node }) => [`h${node.attrs.level}`, 0],
}).configure({ levels: [1, 2, 3] });

/** How lists, lines and links were written. */
const WrittenForm = Extension.create({
  name: "writtenForm",
  addGlobalAttributes: () => [
    {
      types: ["bulletList", "orderedList", "taskList"],
      attributes: { marker: { default: null, rendered: false } },
    },
    {
      types: ["bulletList", "orderedList", "taskList", "listItem", "taskItem"],
      attributes: { spread: { default: false, rendered: false } },
    },
    // Tasks can have numbers, too.
    { types: ["taskList"], attributes: { start: { default: null, rendered: false } } },
    { types: ["hardBreak"], attributes: { isLineEnd: { default: false, rendered: false } } },
    {
      types: ["link", "inlineImage"],
      attributes: { reference: { default: null, rendered: false } },
    },
  ],
});

/** As all views find it by themselves: no file such as README.md, nor the words beside an address. */
const isAddress = (word: string) =>
  word.match(BARE_ADDRESS)?.[0] === word || /^[\w.+-]+@[\w.-]+$/.test(word);

const WrittenLink = Link.extend({
  // What is typed behind a link is no part of it.
  inclusive: false,
  addProseMirrorPlugins() {
    const undoing = new Plugin({
      // Addresses that an undo brings back have not just been typed.
      filterTransaction(change) {
        if (isHistoryTransaction(change)) change.setMeta("preventAutolink", true);
        return true;
      },
    });
    return [undoing, ...(this.parent?.() ?? [])];
  },
});

const CELL = "(paragraph | image)+";

/** What the texts of events and documents can hold. */
export function createDocumentEditorExtensions({ enableBilibili = false } = {}) {
  return [
    StarterKit.configure({
      code: false,
      codeBlock: false,
      document: enableBilibili ? false : undefined,
      heading: false,
      horizontalRule: false,
      link: false,
    }),
    WrittenLink.configure({
      openOnClick: false,
      // The browser, too, overlooks blanks and control characters in a scheme.
      isAllowedUri: (address) =>
        !/^(?:javascript|vbscript|data):/i.test(address.replace(/[\s\p{Cc}]/gu, "")),
      HTMLAttributes: { target: null, rel: null },
      shouldAutoLink: isAddress,
    }),
    // A link's words can be code.
    Code.extend({ excludes: "" }),
    ShallowHeading,
    WrittenForm,
    DesktopAuthenticatedImage,
    InlineImage,
    LineBetweenBlocks,
    WholeTable,
    TableRow,
    TableHeader.extend({ content: CELL }),
    TableCell.extend({ content: CELL }),
    TaskList,
    TypedTaskItem,
    JoinedLists,
    ColouredCodeBlock,
    SourceBlock,
    Source,
    LineEnd,
    Lowered,
    Raised,
    BlockInHand,
    TypedMarks,
    Pasting,
    ...(enableBilibili ? [DocumentWithVideos, BilibiliEmbed] : []),
  ];
}
