import { zavikConfig } from "@/bridge/serviceAddresses";

const IMAGE_ASSET_PATH = /^\/api\/images\/([\w-]+)\/(?:file|preview)$/;
const CHAT_ATTACHMENT_FILE_PATH_RE = /^\/api\/chat\/attachments\/([^/]+)\/file$/;
const MANAGED_IMAGE_PATH_RE = /^\/api\/documents\/images\/[^/]+\/file\/?$/;

/** Stands for the web application in an address that is only a path. */
const WEB_APPLICATION = "http://web.invalid";

/** Reads a path or a web address, resolved as a request would be, so that no dots lead astray. */
function readWebAddress(src: string) {
  const written = src.trim();
  if (!/^(\/|https?:\/\/)/i.test(written) || !URL.canParse(written, WEB_APPLICATION)) return null;
  return new URL(written, WEB_APPLICATION);
}

export function parseDesktopChatAttachmentIdFromFileUrl(src: string) {
  return CHAT_ATTACHMENT_FILE_PATH_RE.exec(readWebAddress(src)?.pathname ?? "")?.[1] ?? null;
}

// Texts may name a file of the service on any host, so the credentials only ever go to the web
// application that the client was built for.
function toWebApplication(src: string, path: RegExp) {
  const address = readWebAddress(src);
  if (!address || !path.test(address.pathname)) return null;
  return zavikConfig.webBaseUrl + address.pathname + address.search;
}

/** Where a file of a chat is fetched with the user's credentials; null for any other address. */
export function toAuthenticatedChatAttachmentUrl(src: string) {
  return toWebApplication(src, CHAT_ATTACHMENT_FILE_PATH_RE);
}

/** The same for a document's picture. */
function toAuthenticatedDocumentImageUrl(src: string) {
  return toWebApplication(src, MANAGED_IMAGE_PATH_RE);
}

/** The same for every kind of picture that the service keeps. */
export function toAuthenticatedDesktopMediaUrl(src: string) {
  const { apiBaseUrl, webBaseUrl } = zavikConfig;
  const address = readWebAddress(src);
  const assetId = IMAGE_ASSET_PATH.exec(address?.pathname ?? "")?.[1];
  if (assetId) {
    const isOwn = [WEB_APPLICATION, new URL(webBaseUrl).origin].includes(address?.origin ?? "");
    return isOwn ? `${apiBaseUrl}/v1/media/image-assets/${assetId}/file` : null;
  }
  return toAuthenticatedChatAttachmentUrl(src) ?? toAuthenticatedDocumentImageUrl(src);
}
