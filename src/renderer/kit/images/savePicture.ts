import { triggerBlobDownload } from "../download";

const extensions: Record<string, string> = {
  "image/png": "png",
  "image/jpeg": "jpg",
  "image/webp": "webp",
  "image/gif": "gif",
  "image/svg+xml": "svg",
};

const LONGEST_NAME = 64;

/** A file name that every system accepts, without its type, made of what the picture is called. */
export function pictureFileName(title: string) {
  const allowed = title
    .replace(/\.(png|jpe?g|webp|gif|svg)\s*$/i, "")
    .replace(/[\\/:*?"<>|]/g, "-")
    .replace(/\s+/g, " ")
    .trim();
  return [...allowed].slice(0, LONGEST_NAME).join("") || "图片";
}

/** Saves the picture as it is. Fails when it cannot be read or is none that others can open. */
export async function savePicture(address: string, title: string) {
  const reply = await fetch(address);
  if (!reply.ok) throw new Error(`The picture was answered with ${reply.status}`);
  const bytes = await reply.blob();
  const extension = extensions[bytes.type.replace(/;.*/, "")];
  if (!extension) throw new Error(`Not a picture to save: ${bytes.type}`);
  triggerBlobDownload(bytes, `${pictureFileName(title)}.${extension}`);
}
