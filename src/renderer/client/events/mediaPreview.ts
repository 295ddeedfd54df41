import { fromMarkdown } from "mdast-util-from-markdown";
import type { FeedMediaPreview } from "./feedEvents";

type Node = ReturnType<typeof fromMarkdown>["children"][number];
type Image = Extract<Node, { type: "image" }>;

const SHOWN = 9;
const ALT_LENGTH = 500;

/** Of a picture that an agent has made, or of a file from a chat. */
const KEPT_FILE =
  /^\/api\/(?:images\/([\w-]+)\/(?:file|preview)|chat\/attachments\/([\w-]+)\/file)(?:[?#]|$)/;

function imagesIn(node: Node): Image[] {
  if (node.type === "image") return [node];
  return "children" in node ? node.children.flatMap(imagesIn) : [];
}

/** The pictures that a feed card shows of a body: what the service keeps, each once. */
export function buildFeedEventMediaPreview(markdown: string): FeedMediaPreview {
  const images = new Map<string, FeedMediaPreview["images"][number]>();
  for (const image of fromMarkdown(markdown).children.flatMap(imagesIn)) {
    const [, generated, uploaded] = KEPT_FILE.exec(image.url) ?? [];
    const id = generated ? `generated:${generated}` : `uploaded:${uploaded}`;
    if ((!generated && !uploaded) || images.has(id)) continue;
    const folder = generated ? "images" : "chat/attachments";
    const url = `/api/${folder}/${generated ?? uploaded}/file`;
    images.set(id, { id, url, alt: image.alt?.trim().slice(0, ALT_LENGTH) || "图片预览" });
  }
  return { images: [...images.values()].slice(0, SHOWN), total: images.size };
}
