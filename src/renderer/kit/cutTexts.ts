const isCut = (element: Element) =>
  element.scrollWidth > element.clientWidth || element.scrollHeight > element.clientHeight;

/** From now on, whoever points at a text that has no room for its end reads all of it in a tooltip. */
export function tellCutTexts() {
  const told = new WeakSet<Element>();
  document.addEventListener("pointerover", ({ target }) => {
    const text = (target as Element).closest<HTMLElement>(".truncate, [class*=line-clamp-]");
    // One that brings a tooltip, or stands in something that does, knows better.
    if (!text || (!told.has(text) && text.closest("[title]"))) return;
    text.title = isCut(text) ? text.textContent : "";
    told.add(text);
  });
}
