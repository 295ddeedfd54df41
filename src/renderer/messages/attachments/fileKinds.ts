export type FileKind = "image" | "pdf" | "word" | "excel" | "ppt" | "generic";

export const CHAT_ATTACHMENT_IMAGE_MIME = [
  "image/png",
  "image/jpeg",
  "image/jpg",
  "image/webp",
  "image/gif",
];
export const IMAGE_EXTENSIONS = ["png", "jpg", "jpeg", "webp", "gif"];

/** The texts that the service takes, by the ends of their names: many systems give them no type. */
export const CHAT_ATTACHMENT_TEXT_TYPES: Record<string, string> = {
  txt: "text/plain",
  md: "text/markdown",
  csv: "text/csv",
  json: "application/json",
};

const office = "application/vnd.openxmlformats-officedocument";

/** In the order in which a file is tried: its type counts as much as the end of its name. */
const kinds: { kind: FileKind; types: string[]; extensions: string[] }[] = [
  { kind: "image", types: CHAT_ATTACHMENT_IMAGE_MIME, extensions: IMAGE_EXTENSIONS },
  { kind: "pdf", types: ["application/pdf"], extensions: ["pdf"] },
  {
    kind: "word",
    types: [`${office}.wordprocessingml.document`, "application/msword"],
    extensions: ["doc", "docx"],
  },
  {
    kind: "excel",
    types: [`${office}.spreadsheetml.sheet`, "application/vnd.ms-excel"],
    extensions: ["xls", "xlsx"],
  },
  {
    kind: "ppt",
    types: [`${office}.presentationml.presentation`, "application/vnd.ms-powerpoint"],
    extensions: ["ppt", "pptx"],
  },
];

export function fileExtension(fileName: string) {
  return /\.([^.]+)$/.exec(fileName.trim())?.[1]?.toLowerCase() ?? "";
}

export function resolveChatAttachmentFileKind(mimeType: string, fileName: string): FileKind {
  const type = mimeType.toLowerCase();
  const extension = fileExtension(fileName);
  const found = kinds.find(
    ({ types, extensions }) => types.includes(type) || extensions.includes(extension),
  );
  return found?.kind ?? "generic";
}
