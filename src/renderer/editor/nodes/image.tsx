import { Image } from "@tiptap/extension-image";
import type { Node } from "@tiptap/pm/model";
import { createRoot } from "react-dom/client";
import { DesktopMarkdownImageAuthProvider } from "@/renderer/client/pictures/DesktopMarkdownImageAuthProvider";
import { Picture } from "@/renderer/kit/images/Picture";
import { markdownAddress } from "@/renderer/markdown/markdownAddress";

/** A picture of its own block, drawn as in any other text. */
export const DesktopAuthenticatedImage = Image.extend({
  addNodeView:
    () =>
    ({ node: { type, attrs } }) => {
      const dom = document.createElement("span");
      dom.className = "document-rich-editor__image";
      const root = createRoot(dom);
      const draw = ({ src, alt, title }: Node["attrs"]) =>
        root.render(
          <DesktopMarkdownImageAuthProvider>
            <Picture src={markdownAddress(src ?? "", "src") ?? ""} alt={alt ?? ""} title={title} />
          </DesktopMarkdownImageAuthProvider>,
        );
      draw(attrs);
      return {
        dom,
        update(next) {
          if (next.type === type) draw(next.attrs);
          return next.type === type;
        },
        // The editor may go while its own surroundings are being drawn.
        destroy: () => setTimeout(() => root.unmount()),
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
