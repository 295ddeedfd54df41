/**
 * The pictures that somebody wants to paste. Office programs put one of their text beside it, which
 * counts less than the words; a copied file brings no words but its name.
 */
export function picturesToPaste(clipboard: DataTransfer) {
  const files = [...clipboard.files];
  const html = clipboard.getData("text/html");
  const text = html
    ? new DOMParser().parseFromString(html, "text/html").body.textContent
    : clipboard.getData("text/plain");
  const names = new Set(files.map(({ name }) => name));
  const lines = text.split(/[\r\n]+/).map((line) => line.trim());
  if (lines.some((line) => line !== "" && !names.has(line))) return [];
  return files.filter(({ type }) => type.startsWith("image/"));
}
