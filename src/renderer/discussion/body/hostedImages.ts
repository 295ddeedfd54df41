/** A picture that the service keeps for a comment. */
export interface HostedImage {
  alt: string;
  url: string;
}

export const COMMENT_IMAGE_MAX_PER_COMMENT = 4;

export const HOSTED_IMAGE = /!\[([^\]]*)\]\((\/api\/chat\/attachments\/[^\s)]+\/file)\)/g;

export function extractHostedCommentImages(body: string): HostedImage[] {
  return [...body.matchAll(HOSTED_IMAGE)].map(([, alt = "", url = ""]) => ({ alt, url }));
}

/** The text alone. */
export function stripHostedCommentImages(body: string) {
  const text = body.replace(HOSTED_IMAGE, "");
  return text === body ? body : text.replace(/\n{3,}/g, "\n\n").replace(/^\n+|\n+$/g, "");
}

/** How the service stores a comment: its text, then a line for each picture. */
export function composeCommentBody(text: string, images: readonly HostedImage[]) {
  if (images.length === 0) return text;
  const lines = images.map(({ alt, url }) => `![${alt}](${url})`);
  const words = text.replace(/\n+$/, "");
  return [...(words.trim() ? [words] : []), ...lines].join("\n");
}
