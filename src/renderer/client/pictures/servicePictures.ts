import { zavikConfig } from "../config";
import { fetchWebAuthBinary } from "../requests";
import { callService } from "../session/calls";
import { memberSignal } from "../session/memberScope";
import { toAuthenticatedDesktopMediaUrl } from "./serviceMedia";

/** A picture of the service whose bytes the page holds, for everything that draws it. */
interface HeldPicture {
  /** The object address of the bytes; null when they cannot be had. */
  loading: Promise<string | null>;
  /** The same once it is there. */
  objectUrl: string | null;
  holders: number;
  /** The session in which it was fetched; another one may not see it. */
  scope: AbortSignal;
}

/** How long a picture stays once nobody draws it: a way back or another pane may ask again. */
const KEPT_MS = 30_000;

const pictures = new Map<string, HeldPicture>();

async function fetchPicture(url: string) {
  try {
    const { bytes, contentType } = await callService((credentials) =>
      fetchWebAuthBinary(url, credentials),
    );
    if (bytes.length === 0) return null;
    return URL.createObjectURL(new Blob([bytes], { type: contentType ?? "image/png" }));
  } catch (error) {
    console.warn("[pictures] not loaded", url, error);
    return null;
  }
}

function drop(url: string, picture: HeldPicture) {
  if (pictures.get(url) === picture) pictures.delete(url);
}

function findOrFetch(url: string) {
  const known = pictures.get(url);
  if (known && !known.scope.aborted) return known;

  const loading = fetchPicture(url);
  const picture: HeldPicture = { loading, objectUrl: null, holders: 0, scope: memberSignal() };
  pictures.set(url, picture);
  void loading.then((objectUrl) => {
    picture.objectUrl = objectUrl;
    // Whoever asks next tries again.
    if (!objectUrl) drop(url, picture);
  });
  return picture;
}

function releaseUnused(url: string, picture: HeldPicture) {
  if (picture.holders > 0) return;
  drop(url, picture);
  void picture.loading.then((objectUrl) => {
    if (objectUrl) URL.revokeObjectURL(objectUrl);
  });
}

/**
 * The address under which the page can draw a picture. For one that the service keeps behind the
 * sign-in it is an object address, shared by all who draw the picture and good until `shown` ends.
 * Every other address, and one that cannot be fetched, stays as it is.
 */
export function resolveServicePicture(src: string, shown: AbortSignal): string | Promise<string> {
  const { webBaseUrl, apiBaseUrl } = zavikConfig;
  const url = toAuthenticatedDesktopMediaUrl(src, webBaseUrl, apiBaseUrl);
  if (!url) return src;

  const picture = findOrFetch(url);
  picture.holders += 1;
  shown.addEventListener("abort", () => {
    picture.holders -= 1;
    setTimeout(releaseUnused, KEPT_MS, url, picture);
  });
  return picture.objectUrl ?? picture.loading.then((objectUrl) => objectUrl ?? src);
}
