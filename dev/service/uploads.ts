import { type Call, refusal } from "./call";
import type { FileKind, StoredFile } from "./store/documents";
import { newId, store } from "./store/store";

const FIVE_MIB = 5 * 1024 * 1024;

const images = ["image/png", "image/jpeg", "image/jpg", "image/webp", "image/gif"];
const texts = ["text/plain", "text/markdown", "text/csv", "application/json"];

const addresses: Record<FileKind, string> = {
  chatAttachment: "/api/chat/attachments",
  documentImage: "/api/documents/images",
  documentAttachment: "/api/documents/attachments",
  imageAsset: "/api/images",
};

export function addressOf({ kind, id }: StoredFile): string {
  return `${addresses[kind]}/${id}/file`;
}

/** Keeps the file of a form, if it is small enough and of a kind that is taken here. */
export async function keepUpload(
  call: Call,
  kind: FileKind,
  taken: "images" | "imagesAndTexts" | "everything",
): Promise<StoredFile> {
  const { file } = await call.req.parseBody();
  if (!(file instanceof File)) throw refusal(400, "没有收到文件");
  if (file.size > FIVE_MIB) throw refusal(413, "文件过大");
  const mimeType = file.type.split(";")[0]?.trim() || "application/octet-stream";
  const isTaken =
    taken === "everything" ||
    images.includes(mimeType) ||
    (taken === "imagesAndTexts" && texts.includes(mimeType));
  if (!isTaken) throw refusal(400, "不支持这种文件");
  const stored: StoredFile = {
    id: newId("file"),
    organizationId: call.get("organization").id,
    kind,
    fileName: file.name,
    mimeType,
    bytes: new Uint8Array(await file.arrayBuffer()),
  };
  store.file.set(stored.id, stored);
  return stored;
}

export function attachmentReply(file: StoredFile) {
  const { fileName, mimeType } = file;
  return { url: addressOf(file), fileName, mimeType };
}
