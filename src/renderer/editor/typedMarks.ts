import { Extension, markInputRule } from "@tiptap/core";

const MARKED = {
  bold: /(?<!\*)\*\*(?!\s)([^*]+)(?<!\s)\*\*$/,
  strike: /(?<![\w~])~~(?!\s)([^~]+)(?<!\s)~~$/,
};

/**
 * Marks that are typed as markdown has them. In Chinese, no blank parts them from the words before; a
 * single star there rather points to a note.
 */
export const TypedMarks = Extension.create({
  name: "typedMarks",
  addInputRules() {
    const { marks } = this.editor.schema;
    return Object.entries(MARKED).flatMap(([name, find]) => {
      const type = marks[name];
      return type ? markInputRule({ find, type }) : [];
    });
  },
});
