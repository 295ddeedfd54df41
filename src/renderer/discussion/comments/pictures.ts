import { formatApiError } from "@/renderer/client/errors";
import { imageAltFromFileName, uploadPicture } from "@/renderer/client/pictures/pictureUpload";
import { servicePath } from "@/renderer/client/servicePaths";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { COMMENT_IMAGE_MAX_PER_COMMENT } from "../body/hostedImages";
import { followWriting } from "./writings";

export const imagesAmong = (files: Iterable<File>) =>
  [...files].filter(({ type }) => type.startsWith("image/"));

/**
 * Uploads pictures for a comment, as many as there is still room for, one after another. Each joins
 * what has been written by then, or goes when that is no longer being written.
 */
export async function attachPictures(
  eventId: string,
  writingKey: string,
  files: File[],
  onError: (message: string) => void,
) {
  const locale = readStoredLocale();
  const writing = followWriting(writingKey);
  const { images = [], uploads = [] } = writing.read() ?? {};
  const room = COMMENT_IMAGE_MAX_PER_COMMENT - images.length - uploads.length;
  if (files.length === 0) return;
  if (room <= 0) return onError(getTimelineUiMessages(locale).commentImageLimit);

  const member = memberSignal();
  const batch = files.slice(0, room).map((file) => ({ file, upload: crypto.randomUUID() }));
  const isOfBatch = (upload: string) => batch.some((each) => each.upload === upload);
  writing.change({ uploads: [...uploads, ...batch.map(({ upload }) => upload)] });
  try {
    for (const { file, upload } of batch) {
      const path = servicePath`/api/events/${eventId}/comment-images`;
      const url = await uploadPicture(path, file, locale);
      const now = writing.read();
      if (!now?.uploads.includes(upload)) return;
      writing.change({
        images: [...now.images, { alt: imageAltFromFileName(file.name), url }],
        uploads: now.uploads.filter((other) => other !== upload),
      });
    }
  } catch (error) {
    const now = writing.read();
    if (now) writing.change({ uploads: now.uploads.filter((upload) => !isOfBatch(upload)) });
    if (!member.aborted) onError(formatApiError(error, locale));
  }
}
