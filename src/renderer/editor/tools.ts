import type { Editor } from "@tiptap/core";
import {
  Bold,
  CodeXml,
  Heading2,
  Heading3,
  Italic,
  Link,
  List,
  ListOrdered,
  type LucideIcon,
  Redo2,
  Table,
  TextQuote,
  Undo2,
} from "lucide-react";
import { typedLinkTarget } from "@/renderer/client/links/targets";
import { ask } from "@/renderer/kit/questions";
import { leaveTable } from "./nodes/table";

interface Tool {
  icon: LucideIcon;
  isActive?(editor: Editor): boolean;
  isDisabled?(editor: Editor): boolean;
  press(editor: Editor): unknown;
}

async function askForLink(editor: Editor) {
  const before = editor.getAttributes("link").href;
  const address = await ask("URL", before ?? "https://");
  if (address === null || editor.isDestroyed) return;
  const href = address === before ? before : typedLinkTarget(address);
  const { from, to, empty } = editor.state.selection;
  const link = editor.chain().focus().extendMarkRange("link");
  // What is typed next replaces none of the link's words.
  if (address === "") return link.unsetLink().setTextSelection(to).run();
  if (!empty || editor.isActive("link")) {
    return link.setLink({ href }).setTextSelection(to).run();
  }
  // Without words to press, the address stands for itself.
  const end = from + address.length;
  link.insertContent({ type: "text", text: address }).setTextSelection({ from, to: end });
  link.setLink({ href }).setTextSelection(end).run();
}

const define = <Name extends string>(tools: Record<Name, Tool>) => tools;

/** What both editors do to a text, in the order of their toolbars. */
export const tools = define({
  bold: {
    icon: Bold,
    isActive: (editor) => editor.isActive("bold"),
    press: (editor) => editor.chain().focus().toggleBold().run(),
  },
  italic: {
    icon: Italic,
    isActive: (editor) => editor.isActive("italic"),
    press: (editor) => editor.chain().focus().toggleItalic().run(),
  },
  heading2: {
    icon: Heading2,
    isActive: (editor) => editor.isActive("heading", { level: 2 }),
    press: (editor) => editor.chain().focus().toggleHeading({ level: 2 }).run(),
  },
  heading3: {
    icon: Heading3,
    isActive: (editor) => editor.isActive("heading", { level: 3 }),
    press: (editor) => editor.chain().focus().toggleHeading({ level: 3 }).run(),
  },
  bulletList: {
    icon: List,
    isActive: (editor) => editor.isActive("bulletList"),
    press: (editor) => editor.chain().focus().toggleBulletList().run(),
  },
  orderedList: {
    icon: ListOrdered,
    isActive: (editor) => editor.isActive("orderedList"),
    press: (editor) => editor.chain().focus().toggleOrderedList().run(),
  },
  blockquote: {
    icon: TextQuote,
    isActive: (editor) => editor.isActive("blockquote"),
    press: (editor) => editor.chain().focus().toggleBlockquote().run(),
  },
  codeBlock: {
    icon: CodeXml,
    isActive: (editor) => editor.isActive("codeBlock"),
    press: (editor) => editor.chain().focus().toggleCodeBlock().run(),
  },
  link: {
    icon: Link,
    isActive: (editor) => editor.isActive("link"),
    press: askForLink,
  },
  table: {
    icon: Table,
    press(editor) {
      leaveTable(editor);
      editor.chain().focus().insertTable({ rows: 3, cols: 3, withHeaderRow: true }).run();
    },
  },
  undo: {
    icon: Undo2,
    isDisabled: (editor) => !editor.can().undo(),
    press: (editor) => editor.chain().focus().undo().run(),
  },
  redo: {
    icon: Redo2,
    isDisabled: (editor) => !editor.can().redo(),
    press: (editor) => editor.chain().focus().redo().run(),
  },
});

export type ToolName = keyof typeof tools;
