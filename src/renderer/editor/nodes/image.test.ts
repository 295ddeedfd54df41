// @vitest-environment happy-dom
import { Editor } from "@tiptap/core";
import { StarterKit } from "@tiptap/starter-kit";
import { expect, test } from "vitest";
import { DesktopAuthenticatedImage } from "./image";

test("a picture on a stranger's server is not fetched", async () => {
  const pictures = ["file://server/a.png", "https://example.com/a.png", "data:image/gif,"];
  const editor = new Editor({
    element: document.createElement("div"),
    extensions: [StarterKit, DesktopAuthenticatedImage],
    content: { type: "doc", content: pictures.map((src) => ({ type: "image", attrs: { src } })) },
  });
  const drawn = () =>
    [...editor.view.dom.querySelectorAll("img")].map(({ alt, src }) => alt || src);
  await expect.poll(drawn).toEqual(["", "example.com ↗", "data:image/gif,"]);
  editor.destroy();
});
