import type { EditorView } from "@tiptap/pm/view";
import { decodeOrKeep } from "@/renderer/client/links/localPaths";

const wordsOf = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, "");

/** Where the pressed link leads; none when it was no link, or a marked passage in one. */
export const linkAt = ({ target }: Event) =>
  target instanceof Element ? target.closest("a, [data-hunk-id]")?.getAttribute("href") : null;

/**
 * Takes a press on a link to a heading of the same text there. The page's own address is a route
 * and must not change.
 */
export function showLinkedHeading({ dom, editable }: EditorView, event: Event) {
  const link = linkAt(event);
  if (editable || !link || !/^#(?!\/)/.test(link)) return false;
  const place = wordsOf(decodeOrKeep(link));
  const headings = [...dom.querySelectorAll("h1, h2, h3, h4, h5, h6")];
  const heading = headings.find(({ textContent }) => wordsOf(textContent) === place);
  heading?.scrollIntoView({ block: "center" });
  return true;
}
