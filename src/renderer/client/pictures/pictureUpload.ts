import type { AppLocale } from "@/renderer/i18n/locale";
import { getPictureUploadMessages } from "@/renderer/kit/images/uploadMessages";
import { prepareDocumentImageForUpload } from "@/renderer/kit/images/uploadPreparation";
import { appendChatAttachmentFormFile, uploadErrorMessage } from "../chats/chatAttachments";
import { DesktopHttpError } from "../http";
import { web } from "../requests";
import { servicePictures } from "./servicePictures";

function refusalText(refusal: DesktopHttpError, locale: AppLocale) {
  const text = getPictureUploadMessages(locale);
  const said = uploadErrorMessage(refusal, "");
  if (refusal.status !== 413) return said || text.uploadFailed;
  if (!said) return text.proxyTooLarge;
  return said.includes("过大") ? text.serverTooLarge : said;
}

type FormFields = Record<string, string>;

/** Sends a file to a path of the web application. A refusal fails with a text for the screen. */
export async function uploadPreparedFile<Reply>(
  path: string,
  file: File,
  locale: AppLocale,
  fields: FormFields = {},
) {
  const formData = new FormData();
  appendChatAttachmentFormFile(formData, file);
  for (const [name, value] of Object.entries(fields)) formData.append(name, value);
  try {
    return await web.postForm<Reply>(path, formData);
  } catch (cause) {
    if (!(cause instanceof DesktopHttpError)) throw cause;
    throw new Error(refusalText(cause, locale), { cause });
  }
}

/** Has the service keep a picture for a text; answers its address there. */
export async function uploadPicture(
  path: string,
  file: File,
  locale: AppLocale,
  describe?: (prepared: File) => Promise<FormFields>,
) {
  const prepared = await prepareDocumentImageForUpload(file, locale);
  const fields = await describe?.(prepared);
  const reply = await uploadPreparedFile<{ image?: { url?: string } }>(
    path,
    prepared,
    locale,
    fields,
  );
  const url = reply?.image?.url;
  if (!url) throw new Error(getPictureUploadMessages(locale).uploadFailed);
  await servicePictures.keepSent(url, prepared);
  return url;
}

/** What a picture is called in a text; brackets would end its name there. */
export function imageAltFromFileName(fileName: string) {
  const alt = fileName.replace(/\.[^.]*$/, "").replace(/[[\]\\\s]+/g, " ");
  return alt.trim() || "image";
}
