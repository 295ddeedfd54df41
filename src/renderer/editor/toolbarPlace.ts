/** The toolbar stays in view below the header of its screen, which may take several lines. */
export function placeEditorToolbar(header: HTMLElement | null) {
  if (!header) return;
  const sizes = new ResizeObserver(() => {
    const bottom = `calc(${header.offsetHeight}px + ${getComputedStyle(header).top})`;
    header.parentElement?.style.setProperty("--editor-toolbar-top", bottom);
  });
  sizes.observe(header);
  return () => sizes.disconnect();
}
