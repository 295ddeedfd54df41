import type { Attribute, Attributes } from "@tiptap/core";
import CodeBlock from "@tiptap/extension-code-block";
import type { Node } from "@tiptap/pm/model";
import { Plugin } from "@tiptap/pm/state";
import { Decoration, DecorationSet } from "@tiptap/pm/view";
import type { ElementContent } from "hast";
import { normalizeExplicitLanguage } from "@/renderer/markdown/code/fenceLanguage";
import { highlight, isColoured } from "@/renderer/markdown/code/highlighter";

/** Adds the colours of the words and gives the place where they end. */
function colour(nodes: ElementContent[], start: number, colours: Decoration[]): number {
  let end = start;
  for (const node of nodes) {
    if (node.type === "text") end += node.value.length;
    if (node.type !== "element") continue;
    const from = end;
    end = colour(node.children, from, colours);
    const classes = node.properties.className as string[];
    colours.push(Decoration.inline(from, end, { class: classes.join(" ") }));
  }
  return end;
}

function coloursOf(code: Node, place: number) {
  const [written] = (code.attrs.language ?? "").split(" ");
  const language = normalizeExplicitLanguage(written);
  const colours: Decoration[] = [];
  if (language && isColoured(code.textContent, language)) {
    colour(highlight(code.textContent, language), place + 1, colours);
  }
  return colours;
}

interface Colouring {
  colours: DecorationSet;
  /** The blocks that they belong to. */
  codes: Set<Node>;
}

/** Only code that has changed is coloured again; the colours of the rest move along. */
function colourAgain(doc: Node, { colours, codes }: Colouring): Colouring {
  const next: Colouring = { colours, codes: new Set() };
  doc.descendants((node, place) => {
    if (node.type.name === "codeBlock") {
      next.codes.add(node);
      if (!codes.has(node)) {
        next.colours = next.colours
          .remove(next.colours.find(place, place + node.nodeSize))
          .add(doc, coloursOf(node, place));
      }
    }
    return !node.isTextblock;
  });
  return next;
}

function colouring() {
  return new Plugin<Colouring>({
    state: {
      init: (_, { doc }) => colourAgain(doc, { colours: DecorationSet.empty, codes: new Set() }),
      apply: ({ docChanged, mapping, doc }, { colours, codes }) =>
        docChanged
          ? colourAgain(doc, { colours: colours.map(mapping, doc), codes })
          : { colours, codes },
    },
    props: {
      decorations(state) {
        return this.getState(state)?.colours;
      },
    },
  });
}

/** Code with its words in the colours of its language. */
export const ColouredCodeBlock = CodeBlock.extend({
  addAttributes() {
    const written: Attribute | undefined = (this.parent?.() as Attributes | undefined)?.language;
    return {
      language: {
        default: null,
        // With all that stands behind the fence, so that a copy has it as well.
        parseHTML: (element) => element.dataset.code || written?.parseHTML?.(element),
        renderHTML: ({ language }) => ({ "data-code": language ?? "" }),
      },
    };
  },
  addProseMirrorPlugins: () => [colouring()],
  // Else the key would take code that stands below a list into it.
}).configure({ enableTabIndentation: true });
