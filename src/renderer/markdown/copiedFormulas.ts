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

/** All that holds these elements and is scrolled. */
function scrolledAround(elements: Element[]) {
  const around = new Set<Element>();
  for (const { parentElement } of elements) {
    for (let holder = parentElement; holder && !around.has(holder); holder = holder.parentElement) {
      around.add(holder);
    }
  }
  return [...around].filter(({ scrollTop }) => scrollTop > 0);
}

/** Without its drawings a text is shorter, which would move whoever reads its end. */
function makeRoom(list: Element) {
  const room = document.createElement("div");
  room.style.cssText = `flex: none; height: ${list.scrollHeight}px; user-select: none`;
  list.append(room);
  return room;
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

  const rooms = scrolledAround(formulas).map(makeRoom);
  const drawings = formulas.map((formula) => {
    const drawing = [...formula.childNodes];
    const words = new Text(wordsOf(formula));
    formula.replaceChildren(words);
    return { words, drawing };
  });
  drawAgain = () => {
    drawAgain = () => {};
    for (const { words, drawing } of drawings) words.replaceWith(...drawing);
    for (const room of rooms) room.remove();
  };
  // After the copy, and before anybody sees it.
  requestAnimationFrame(() => drawAgain());
}

document.addEventListener("copy", writeFormulas);
