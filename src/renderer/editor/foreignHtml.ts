import { fromDom } from "hast-util-from-dom";
import {
  defaultHandlers,
  defaultNodeHandlers,
  type Handle,
  type NodeHandle,
  toMdast,
} from "hast-util-to-mdast";
import { MathMLToLaTeX } from "mathml-to-latex";
import type { Code, ListItem, PhrasingContent, Root, RootContent, TableCell } from "mdast";

import { MARK_OF_TAG } from "./nodes/source";

type Page = HTMLElement;

/** "Languages" of what is no code, but whose signs count all the same. */
const FORMULA = "math";
const SOURCE = "source";

function replaceByChildren(element: Element) {
  element.replaceWith(...element.childNodes);
}

/** One with a mistake stays as it reads. */
function texOf(math: Element) {
  try {
    return MathMLToLaTeX.convert(new XMLSerializer().serializeToString(math));
  } catch {
    return math.textContent;
  }
}

/** Formulas as pages print them: once for the eyes, and once more for those who hear them. */
function readFormulas(page: Page) {
  for (const formula of page.querySelectorAll<HTMLElement>(
    "[data-tex], .katex-display, .katex, mjx-container, math",
  )) {
    const math = formula.localName === "math" ? formula : formula.querySelector("math");
    const written = formula.dataset.tex ?? formula.querySelector("annotation")?.textContent;
    if (!page.contains(formula) || !(written || math)) continue;
    const isDisplayed =
      formula.dataset.displayed !== undefined ||
      math?.getAttribute("display") === "block" ||
      formula.querySelector(".katex-display");
    const code = document.createElement(isDisplayed ? "pre" : "code");
    code.dataset.code = FORMULA;
    code.textContent = written || texOf(math as Element);
    formula.replaceWith(code);
  }
}

const RAISED = "⁰¹²³⁴⁵⁶⁷⁸⁹";
const LOWERED = "₀₁₂₃₄₅₆₇₈₉";

/** Without its place, the 2 of m² would be another number. */
function readDigits(page: Page) {
  for (const digits of page.querySelectorAll("sup, sub")) {
    const placed = digits.localName === "sup" ? RAISED : LOWERED;
    if (/^\d+$/.test(digits.textContent) && !digits.querySelector("a")) {
      digits.replaceWith(digits.textContent.replace(/\d/g, (digit) => placed.charAt(+digit)));
    }
  }
}

const INHERENTLY_BOLD = ":is(h1, h2, h3, h4, h5, h6, th, thead)";

/** Many pages and programs write as a style what has an element of its own. */
const STYLES: [tag: string, isMeant: (style: CSSStyleDeclaration) => boolean][] = [
  ["strong", ({ fontWeight }) => fontWeight === "bold" || Number(fontWeight) >= 600],
  ["em", ({ fontStyle }) => fontStyle === "italic"],
  ["del", ({ textDecoration }) => textDecoration.includes("line-through")],
  ["u", ({ textDecoration }) => textDecoration.includes("underline")],
];

function readStyles(page: Page) {
  for (const words of page.querySelectorAll<HTMLElement>("b[style*='font-weight']")) {
    if (/normal|400/.test(words.style.fontWeight)) replaceByChildren(words);
  }
  for (const words of page.querySelectorAll<HTMLElement>(":is(span, font, td)[style]")) {
    for (const [tag, isMeant] of STYLES) {
      if (!isMeant(words.style) || (tag === "u" && words.closest("a"))) continue;
      const mark = document.createElement(tag);
      mark.append(...words.childNodes);
      words.append(mark);
    }
  }
  page.querySelectorAll(`${INHERENTLY_BOLD} :is(b, strong)`).forEach(replaceByChildren);
}

/** Word writes the items of its lists as paragraphs, with their signs as words. */
function readListsOfWord(page: Page) {
  /** Each stands in the last item of the one before. */
  let open: HTMLElement[] = [];
  for (const line of page.querySelectorAll<HTMLElement>("p[style*='mso-list']")) {
    const level = Number(/mso-list:[^;]*level(\d)/.exec(line.getAttribute("style") ?? "")?.[1]);
    const sign = line.querySelector("[style*='mso-list:Ignore']");
    if (!level || !sign) continue;
    const [, number] = /([^\s.)）、]+)[.)）、]/.exec(sign.textContent) ?? [];
    const tag = number ? "ol" : "ul";
    sign.remove();
    if (line.previousElementSibling !== open[0]) open = [];
    open = open.slice(0, open[level - 1]?.localName === tag ? level : level - 1);
    while (open.length < level) {
      const list = document.createElement(tag);
      if (Number(number)) list.setAttribute("start", String(number));
      const above = open.at(-1);
      if (above) (above.lastElementChild ?? above).append(list);
      else line.before(list);
      open.push(list);
    }
    const item = document.createElement("li");
    item.append(...line.childNodes);
    open.at(-1)?.append(item);
    line.remove();
  }
}

/** The last two are those of our own answers, in which nobody ticks them. */
const TASK_BOX = "input[type=checkbox], [role=checkbox], [aria-label='✓'], [aria-label='☐']";

function readLists(page: Page) {
  for (const list of page.querySelectorAll(":is(ul, ol) > :is(ul, ol)")) {
    list.previousElementSibling?.append(list);
  }
  // Each item can have a list of its own.
  for (const list of page.querySelectorAll<HTMLOListElement>("ol + ol[start]")) {
    const above = list.previousElementSibling as HTMLOListElement;
    if (list.start !== (above.start || 1) + above.children.length) continue;
    list.prepend(...above.children);
    list.start = above.start;
    above.remove();
  }
  for (const item of page.querySelectorAll("li")) {
    const [written, mark] = /^\s*\[([ xX])\]\s/.exec(item.firstChild?.nodeValue ?? "") ?? [];
    if (written && item.firstChild) {
      item.firstChild.nodeValue = item.firstChild.nodeValue?.slice(written.length) ?? "";
      item.setAttribute("role", "checkbox");
      item.setAttribute("aria-checked", String(mark !== " "));
    }
    const isOwn = (box: Element) => box.closest("li") === item;
    const boxes = [...item.querySelectorAll(TASK_BOX)].filter(isOwn);
    if (item.matches("[role=checkbox]")) boxes.push(item.cloneNode() as Element);
    if (boxes.length === 0) continue;
    const box = document.createElement("input");
    box.type = "checkbox";
    box.toggleAttribute(
      "checked",
      boxes.some((box) => box.matches("[checked], [aria-checked=true], [aria-label='✓']")),
    );
    for (const own of boxes) own.remove();
    item.prepend(box);
  }
}

/** The first row of a spreadsheet names its columns. A single cell is no table, nor is a layout. */
function readTables(page: Page) {
  for (const table of page.querySelectorAll("table")) {
    const [first] = table.rows;
    const cells = [...table.rows].flatMap((row) => [...row.cells]);
    if (cells.length === 1 || table.querySelector("table")) {
      const blocks = cells.map((cell) => {
        const block = document.createElement("div");
        block.append(...cell.childNodes);
        return block;
      });
      table.replaceWith(...blocks);
    } else if (first && !table.querySelector("th, thead")) table.createTHead().append(first);
  }
  for (const cell of page.querySelectorAll("[align=left]")) cell.removeAttribute("align");
}

function readAddresses(page: Page) {
  for (const link of page.querySelectorAll("a[href^='#/']")) {
    link.setAttribute("href", link.getAttribute("href")?.slice(1) ?? "");
  }
  // Nobody else has the files of this computer, and no text has room for a whole picture.
  for (const picture of page.querySelectorAll("img")) {
    if (!/^(?:https?:|\/)/.test(picture.getAttribute("src") ?? "")) picture.remove();
  }
}

const LANGUAGE = /(?:language|lang|highlight-source)-([\w+#-]+)/;

function readCodes(page: Page) {
  for (const end of page.querySelectorAll("pre div > br:last-child")) {
    if (end.previousSibling) end.remove();
  }
  // Each line can be a code of its own.
  for (const line of page.querySelectorAll("pre > code + code")) line.prepend("\n");
  for (const code of page.querySelectorAll("pre")) {
    const inner = code.querySelector("code");
    // Around it stand its language and what can be done with it.
    if (inner) code.replaceChildren(...code.querySelectorAll("code"));
    const names = [code.parentElement, code, inner].map((element) => element?.className).join(" ");
    code.dataset.code ||= inner?.dataset.larkLanguage ?? LANGUAGE.exec(names)?.[1] ?? "";
  }
}

function noteSource(name: string, words: string) {
  const source = document.createElement("pre");
  source.dataset.code = SOURCE;
  source.textContent = `[^${name}]: ${words.trim()}`;
  return source;
}

/** Notes and what refers to them, as our own texts and many others are drawn. */
function readNotes(page: Page) {
  for (const link of page.querySelectorAll(
    "sup > a:is([href*='#'][href*='fn-'], [href*='#note-'])",
  )) {
    link.parentElement?.replaceWith(`[^${link.textContent}]`);
  }
  for (const note of page.querySelectorAll("div:is([id^=note-], [id^=user-content-note-])")) {
    const number = note.querySelector("sup");
    number?.remove();
    if (number) note.replaceWith(noteSource(number.textContent, note.textContent));
  }
  for (const notes of page.querySelectorAll("[data-footnotes]")) {
    notes.querySelectorAll("a[href*='fnref-']").forEach((back) => {
      back.remove();
    });
    const items = [...notes.querySelectorAll("li")].map((note, index) =>
      noteSource(String(index + 1), note.textContent),
    );
    notes.replaceWith(...items);
  }
}

/** A cell has room for lines only. */
function linesOf(block: RootContent): PhrasingContent[][] {
  switch (block.type) {
    case "code":
      return block.value.split("\n").map((value) => [{ type: "inlineCode", value }]);
    case "math":
      return [[{ type: "inlineMath", value: block.value }]];
    case "paragraph":
    case "heading":
      return [block.children];
    case "list":
      return block.children.flatMap((item, index) => {
        const [first = [], ...others] = item.children.flatMap(linesOf);
        const number = `${(block.start ?? 1) + index}. `;
        return [block.ordered ? [{ type: "text", value: number }, ...first] : first, ...others];
      });
    default:
      return "children" in block ? (block.children as RootContent[]).flatMap(linesOf) : [];
  }
}

const readCell: Handle = (state, node) => {
  const cell = defaultHandlers.td(state, node) as TableCell;
  const blocks = state.toFlow(cell.children) as RootContent[];
  cell.children = blocks
    .flatMap(linesOf)
    .filter((line) => line.length > 0)
    .flatMap((line, index) => (index > 0 ? [{ type: "break" }, ...line] : line));
  return cell;
};

const readCode: Handle = (state, node) => {
  const code = defaultHandlers.pre(state, node) as Code;
  const language = String(node.properties.dataCode ?? "").toLowerCase();
  if (language === FORMULA) {
    return { type: node.tagName === "pre" ? "math" : "inlineMath", value: code.value };
  }
  if (language === SOURCE) return { type: "html", value: code.value };
  if (node.tagName === "code")
    return { type: "inlineCode", value: code.value.replace(/\s+/g, " ") };
  return { ...code, lang: language || null };
};

/** Markdown has no sign for it. */
const readMarked: Handle = (state, node) => ({
  type: "emphasis",
  data: { hName: node.tagName },
  children: state.all(node) as PhrasingContent[],
});

/** Some editors hold their lines open with letters that nobody sees. */
const readWords: NodeHandle = (state, { value }) =>
  defaultNodeHandlers.text(state, { type: "text", value: value.replace(/[\u200b\ufeff]/g, "") });

const handlers: Record<string, Handle> = {
  // Many programs set each item as a paragraph, without meaning a gap.
  li: (state, node) => ({ ...(defaultHandlers.li(state, node) as ListItem), spread: false }),
  td: readCell,
  th: readCell,
  pre: readCode,
  code: readCode,
  ...Object.fromEntries(Object.keys(MARK_OF_TAG).map((tag) => [tag, readMarked])),
};

/**
 * What other programs put on the clipboard, as markdown has it: so it is the same in the editor, in
 * the saved text and for its readers. Takes the page apart.
 */
export function readForeignHtml(page: HTMLElement) {
  page.querySelectorAll("button").forEach((button) => {
    button.remove();
  });
  readFormulas(page);
  readNotes(page);
  readDigits(page);
  readTables(page);
  readStyles(page);
  readListsOfWord(page);
  readLists(page);
  readAddresses(page);
  readCodes(page);
  const { children } = toMdast(fromDom(page), {
    document: true,
    handlers,
    nodeHandlers: { comment: () => {}, text: readWords },
  }) as Root;
  return children;
}
