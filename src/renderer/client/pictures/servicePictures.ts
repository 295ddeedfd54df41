import { isServiceHost, zavikConfig } from "@/bridge/serviceAddresses";
import { fetchFile } from "../hostStream";
import { decodeOrKeep } from "../links/localPaths";
import { fetchWebAuthBinary } from "../requests";
import { memberSignal } from "../session/memberScope";
import { toAuthenticatedDesktopMediaUrl } from "./serviceMedia";

const { webBaseUrl, apiBaseUrl } = zavikConfig;
const ownHosts = [webBaseUrl, apiBaseUrl].map((base) => new URL(base).host);

function hostOutside(src: string) {
  // As the page reads it, which is a file.
  if (!URL.canParse(src, "file:///") || toAuthenticatedDesktopMediaUrl(src)) return null;
  const { host, hostname } = new URL(src, "file:///");
  return ownHosts.includes(host) || isServiceHost(hostname) ? null : host || null;
}

/** A picture that the page may draw, for everything that does. */
interface HeldPicture {
  /** The object address of its bytes, or its own; null when it cannot be had. */
  loading: Promise<string | null>;
  /** The same once it is there. */
  address: string | null;
  holders: number;
  /** Ends its way here. */
  coming: AbortController;
  /** The session in which it was fetched; another one may not see it. */
  scope: AbortSignal;
}

/** How long a picture stays once nobody draws it: whoever comes back to it would wait for it again. */
const KEPT_MS = 10 * 60_000;

/** How long it still comes when nobody draws it: a large one takes a slow line for itself. */
const COMING_MS = 1000;

const pictures = new Map<string, HeldPicture>();

/** Drawings are programs of a kind: a few lines can keep the page busy for ever. */
const DRAWING = /^data:image\/svg|\.svgz?(?:[?#]|$)/i;

/** As many as the largest photographs have; the page stands still while it draws them. */
const MOST_POINTS = 64_000_000;

/** Whether a picture has few enough points. To tell, only its head is read. */
async function isSmallEnough(address: string) {
  const image = new Image();
  image.src = address;
  if (!image.complete) {
    await new Promise((resolve) => {
      image.onload = resolve;
      image.onerror = resolve;
    });
  }
  return image.naturalWidth * image.naturalHeight <= MOST_POINTS;
}

async function addressOf(src: string, signal: AbortSignal) {
  const url = toAuthenticatedDesktopMediaUrl(src);
  if (!url && !/^https?:/i.test(src)) return src;
  const { bytes, contentType } = await (url
    ? fetchWebAuthBinary(url, undefined, signal)
    : fetchFile(src, undefined, signal));
  if (bytes.length === 0 || contentType?.includes("svg")) return null;
  return URL.createObjectURL(new Blob([bytes], { type: contentType ?? "image/png" }));
}

/** `sent` is the picture itself, where it need not be fetched. */
async function load(src: string, signal: AbortSignal, sent?: Blob) {
  if (DRAWING.test(decodeOrKeep(src).replace(/[\s\p{Cc}]/gu, ""))) return null;
  try {
    // A copy, since the user may save another picture over the file.
    const address = sent
      ? URL.createObjectURL(new Blob([await sent.arrayBuffer()], { type: sent.type }))
      : await addressOf(src, signal);
    if (!address || (await isSmallEnough(address))) return address;
    URL.revokeObjectURL(address);
    return null;
  } catch (error) {
    if (!signal.aborted) console.warn("[pictures] not loaded", src, error);
    return null;
  }
}

function drop(src: string, picture: HeldPicture) {
  if (pictures.get(src) === picture) pictures.delete(src);
}

function findOrLoad(src: string, sent?: Blob) {
  const known = pictures.get(src);
  if (known && !known.scope.aborted) return known;

  const coming = new AbortController();
  const loading = load(src, coming.signal, sent);
  const scope = memberSignal();
  const picture: HeldPicture = { loading, address: null, holders: 0, coming, scope };
  pictures.set(src, picture);
  void loading.then((address) => {
    picture.address = address;
    // Whoever asks next tries again.
    if (!address) drop(src, picture);
  });
  return picture;
}

function giveUpUnused({ holders, coming }: HeldPicture) {
  if (holders === 0) coming.abort();
}

function releaseUnused(src: string, picture: HeldPicture) {
  if (picture.holders > 0) return;
  drop(src, picture);
  void picture.loading.then((address) => {
    if (address) URL.revokeObjectURL(address);
  });
}

/** The pictures of texts. What the service keeps behind the sign-in is fetched once for all. */
export const servicePictures = {
  hostOutside,
  resolve(src: string, shown: AbortSignal, sent?: Blob) {
    if (hostOutside(src)) return null;
    const picture = findOrLoad(src, sent);
    picture.holders += 1;
    shown.addEventListener("abort", () => {
      picture.holders -= 1;
      setTimeout(giveUpUnused, COMING_MS, picture);
      setTimeout(releaseUnused, KEPT_MS, src, picture);
    });
    return picture.address ?? picture.loading;
  },
  /** Has a file that was sent from here drawn from here, in place of loading it back. */
  async keepSent(src: string, file: File) {
    if (!file.type.startsWith("image/")) return;
    await servicePictures.resolve(src, AbortSignal.timeout(0), file);
  },
};
