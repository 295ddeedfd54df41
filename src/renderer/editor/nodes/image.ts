import { Image } from "@tiptap/extension-image";
import { resolveServicePicture } from "@/renderer/client/pictures/servicePictures";
import { markdownAddress } from "@/renderer/markdown/markdownAddress";

/** A picture of its own block. Those that the service keeps behind the sign-in show as well. */
export const DesktopAuthenticatedImage = Image.extend({
  addNodeView: () => (props) => {
    const dom = document.createElement("img");
    dom.className = "document-rich-editor__image";
    let { node } = props;
    let shown = new AbortController();

    async function draw() {
      shown.abort();
      shown = new AbortController();
      const { signal } = shown;
      dom.alt = node.attrs.alt ?? "";
      dom.title = node.attrs.title ?? "";
      const src = markdownAddress(node.attrs.src ?? "", "src");
      const address = src ? await resolveServicePicture(src, signal) : "";
      if (!signal.aborted) dom.src = address;
    }
    void draw();

    return {
      dom,
      update(next) {
        if (next.type !== node.type) return false;
        const isOther = next.attrs.src !== node.attrs.src || next.attrs.alt !== node.attrs.alt;
        node = next;
        if (isOther) void draw();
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
