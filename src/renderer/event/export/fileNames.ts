const cleaned = (text: string) =>
  text
    .trim()
    .replace(/[/\\?%*:|"<>]/g, "-")
    .replace(/-+/g, "-")
    .replace(/^-|-$/g, "");

/** A file's name without its type: the title, as far as every system takes it. */
export function exportDownloadBasename(
  { title, slug }: { title: string; slug: string },
  fallback: string,
) {
  return cleaned(title) || cleaned(slug) || fallback;
}
