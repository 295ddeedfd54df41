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

/** How far all that holds these elements is scrolled. */
function placesAround(elements: Element[]) {
  const places = new Map<Element, number>();
  for (const { parentElement } of elements) {
    for (let around = parentElement; around && !places.has(around); around = around.parentElement) {
      places.set(around, around.scrollTop);
    }
  }
  return places;
}

let drawAgain = () => {};

/**
 * The browser copies the parts of a formula as they come: a half would be 21. So it finds their words
 * in their place, for as long as it copies.
 */
function writeFormulas() {
  // A key that is held copies again before the next frame.
  drawAgain();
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

  const places = placesAround(formulas);
  const drawings = formulas.map((formula) => {
    const drawing = [...formula.childNodes];
    const words = new Text(wordsOf(formula));
    formula.replaceChildren(words);
    return { words, drawing };
  });
  drawAgain = () => {
    drawAgain = () => {};
    for (const { words, drawing } of drawings) words.replaceWith(...drawing);
    // Without its drawings the text was shorter, which moves whoever reads its end.
    for (const [around, place] of places) around.scrollTop = place;
  };
  // After the copy, and before anybody sees it.
  requestAnimationFrame(() => drawAgain());
}

document.addEventListener("copy", writeFormulas);
