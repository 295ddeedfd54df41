import type { AppLocale } from "@/renderer/i18n/locale";
import { fillPlaceholders } from "@/renderer/i18n/messageTable";
import { getPictureUploadMessages } from "./uploadMessages";
import type { Size } from "./zoom";

const MIB = 1024 * 1024;
const DOCUMENT_IMAGE_MAX_BYTES = 5 * MIB;
/** Larger pictures are encoded anew until they are no larger than this. */
const DOCUMENT_IMAGE_COMPRESS_TARGET_BYTES = MIB;
const DOCUMENT_IMAGE_MAX_EDGE_PX = 1920;
const DOCUMENT_IMAGE_ALLOWED_MIME = [
  "image/png",
  "image/jpeg",
  "image/jpg",
  "image/webp",
  "image/gif",
];

/** The size at which a picture fits between so many pixels; it never grows. */
function computeScaledDimensions({ width, height }: Size, longestEdge: number): Size {
  const scale = Math.min(1, longestEdge / Math.max(width, height));
  const edge = (length: number) => Math.max(1, Math.round(length * scale));
  return { width: edge(width), height: edge(height) };
}

const ATTEMPTS = 24;

/** Gives up quality first and pixels second. */
async function encodeRasterImage(picture: ImageBitmap, type: string): Promise<Blob> {
  let size = computeScaledDimensions(picture, DOCUMENT_IMAGE_MAX_EDGE_PX);
  let quality = 0.88;
  for (let attempt = 1; ; attempt++) {
    const canvas = new OffscreenCanvas(size.width, size.height);
    const context = canvas.getContext("2d");
    if (!context) throw new Error("There is nothing to draw on");
    context.imageSmoothingQuality = "high";
    context.drawImage(picture, 0, 0, size.width, size.height);
    const encoded = await canvas.convertToBlob({ type, quality });
    if (encoded.size <= DOCUMENT_IMAGE_COMPRESS_TARGET_BYTES) return encoded;
    if (attempt === ATTEMPTS) {
      if (encoded.size <= DOCUMENT_IMAGE_MAX_BYTES) return encoded;
      throw new Error("The picture stays too large");
    }
    if (quality > 0.45) {
      quality -= 0.07;
    } else {
      const longestEdge = Math.floor(Math.max(size.width, size.height) * 0.85);
      size = computeScaledDimensions(size, longestEdge);
      quality = 0.78;
    }
  }
}

async function compress(file: File) {
  const picture = await createImageBitmap(file);
  try {
    const encoded = await encodeRasterImage(picture, "image/webp").catch(() =>
      encodeRasterImage(picture, "image/jpeg"),
    );
    const name =
      file.name
        .replace(/\.[^.]*$/, "")
        .trim()
        .slice(0, 80) || "image";
    const extension = encoded.type === "image/webp" ? "webp" : "jpg";
    return new File([encoded], `${name}.${extension}`, { type: encoded.type });
  } finally {
    picture.close();
  }
}

/**
 * The file to send for a picture that somebody has chosen: a large one is encoded anew. What cannot
 * be sent fails with a text for the screen.
 */
export async function prepareDocumentImageForUpload(file: File, locale: AppLocale): Promise<File> {
  const text = getPictureUploadMessages(locale);
  const type = file.type.toLowerCase();
  if (file.size === 0) throw new Error(text.empty);
  if (file.size > DOCUMENT_IMAGE_MAX_BYTES) {
    const maxMb = DOCUMENT_IMAGE_MAX_BYTES / MIB;
    throw new Error(fillPlaceholders(text.tooLarge, { maxMb }));
  }
  if (!DOCUMENT_IMAGE_ALLOWED_MIME.includes(type)) throw new Error(text.unsupportedType);
  if (file.size <= DOCUMENT_IMAGE_COMPRESS_TARGET_BYTES) return file;
  // Only its first picture would be left.
  if (type === "image/gif") throw new Error(text.gifTooLarge);
  return compress(file).catch((cause) => {
    throw new Error(text.compressFailed, { cause });
  });
}
