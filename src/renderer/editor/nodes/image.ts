import { Image } from "@tiptap/extension-image";
import type { Node } from "@tiptap/pm/model";
import { servicePictures } from "@/renderer/client/pictures/servicePictures";
import { markdownAddress } from "@/renderer/markdown/markdownAddress";

/**
 * A picture of its own block. One from outside is only named. It is an `img` in any case: beside other
 * elements the browser loses the cursor and what an input method composes.
 */
export const DesktopAuthenticatedImage = Image.extend({
  addNodeView:
    () =>
    ({ node: { type, attrs }, editor }) => {
      const dom = document.createElement("img");
      dom.className = "document-rich-editor__image";
      let shown = new AbortController();

      async function draw({ src: written, alt, title }: Node["attrs"]) {
        shown.abort();
        shown = new AbortController();
        const { signal } = shown;
        const src = markdownAddress(written ?? "", "src") ?? "";
        const host = servicePictures.hostOutside(src);
        dom.alt = host ? `${alt ?? ""} ${host} ↗`.trim() : (alt ?? "");
        dom.title = title ?? (host ? src : "");
        dom.onclick = () => host && !editor.isEditable && window.open(src, "_blank", "noopener");
        dom.removeAttribute("src");
        const address = src && (await servicePictures.resolve(src, signal));
        if (address && !signal.aborted) dom.src = address;
      }
      void draw(attrs);

      return {
        dom,
        update(next) {
          if (next.type !== type) return false;
          if (next.attrs !== attrs) void draw(next.attrs);
          attrs = next.attrs;
          return true;
        },
        destroy: () => shown.abort(),
      };
    },
});

/** A picture among words. */
export const InlineImage = DesktopAuthenticatedImage.extend({
  name: "inlineImage",
  addCommands: () => ({}),
  addInputRules: () => [],
  parseHTML: () => [{ tag: "img[data-inline]", priority: 60 }],
}).configure({ inline: true, HTMLAttributes: { "data-inline": "" } });
