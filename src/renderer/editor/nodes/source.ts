import { Mark, Node } from "@tiptap/core";

/**
 * What the editor has no form for, such as HTML, a displayed formula or the address of a link: it
 * stands and is edited as it is written.
 */
export const SourceBlock = Node.create({
  name: "sourceBlock",
  group: "block",
  content: "text*",
  marks: "source",
  code: true,
  defining: true,
  addAttributes: () => ({
    /** TeX on lines of its own; its fences are written around it. */
    isFormula: {
      default: false,
      parseHTML: (element) => element.dataset.source === "formula",
      renderHTML: ({ isFormula }) => ({ "data-source": isFormula ? "formula" : "" }),
    },
  }),
  // Before code, which is any other such element.
  parseHTML: () => [{ tag: "pre[data-source]", preserveWhitespace: "full", priority: 60 }],
  renderHTML({ node, HTMLAttributes }) {
    const hasWords = node.children.some(({ marks }) => marks.length === 0);
    return ["pre", { ...HTMLAttributes, "data-has-words": hasWords }, 0];
  },
});

/** Markup within words. Only those who edit the text see it. */
export const Source = Mark.create({
  name: "source",
  inclusive: false,
  parseHTML: () => [{ tag: "span[data-source]" }],
  renderHTML: () => ["span", { "data-source": "" }, 0],
});

/** A blank at which a line of the written text ends. */
export const LineEnd = Mark.create({
  name: "lineEnd",
  inclusive: false,
  addAttributes: () => ({
    /** Chinese goes on without a blank. */
    isSeen: {
      default: true,
      parseHTML: (element) => element.dataset.lineEnd !== "unseen",
      renderHTML: ({ isSeen }) => ({ "data-line-end": isSeen ? "" : "unseen" }),
    },
  }),
  parseHTML: () => [{ tag: "span[data-line-end]" }],
  renderHTML: ({ HTMLAttributes }) => ["span", HTMLAttributes, 0],
});

/** Tags that are marks in the editor, too. */
export const MARK_OF_TAG: Record<string, string> = {
  u: "underline",
  sub: "lowered",
  sup: "raised",
};

const markOfTag = (tag: string) =>
  Mark.create({
    name: MARK_OF_TAG[tag],
    parseHTML: () => [{ tag }],
    renderHTML: () => [tag, 0],
  });

/** As in H₂O and m². */
export const Lowered = markOfTag("sub");
export const Raised = markOfTag("sup");
