/** A function's name runs into what stands behind this sign, which nobody sees. */
const FUNCTION = "\u2061";

/** A formula for other programs: as it is written, unless its signs say the same in a line. */
function wordsOf(formula: HTMLElement) {
  const { tex, displayed } = formula.dataset;
  const signs = formula.querySelector("semantics > :first-child")?.textContent;
  const hasPlaces = formula.querySelector("semantics :not(mrow, mi, mn, mo, mtext, annotation)");
  if (signs && !hasPlaces && !signs.includes(FUNCTION)) return signs;
  return displayed === undefined ? `$${tex}$` : `$$${tex}$$`;
}

/**
 * The browser copies the parts of a formula as they come: a half would be 21. So it finds their words
 * in their place, for as long as it copies.
 */
function writeFormulas() {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return;
  const range = selection.getRangeAt(0);
  const formulas = [...document.querySelectorAll<HTMLElement>("[data-tex]")].filter((formula) =>
    range.intersectsNode(formula),
  );
  const [first, last] = [formulas[0], formulas.at(-1)];
  if (!first || !last) return;
  // Half a formula says nothing.
  if (first.contains(range.startContainer)) range.setStartBefore(first);
  if (last.contains(range.endContainer)) range.setEndAfter(last);

  const text = range.commonAncestorContainer as HTMLElement;
  // Whoever reads the end of a text would be moved if it were shorter.
  text.style.minHeight = `${text.offsetHeight}px`;
  const drawings = formulas.map((formula) => {
    const drawing = [...formula.childNodes];
    const words = new Text(wordsOf(formula));
    formula.replaceChildren(words);
    return { words, drawing };
  });
  // After the copy, and before anybody sees it.
  requestAnimationFrame(() => {
    for (const { words, drawing } of drawings) words.replaceWith(...drawing);
    text.style.minHeight = "";
  });
}

document.addEventListener("copy", writeFormulas);
