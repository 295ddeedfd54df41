import { triggerBlobDownload } from "@/renderer/kit/download";

const [DEFAULT_WIDTH, DEFAULT_HEIGHT] = [1200, 800];
const LONGEST_EDGE = 4096;

export const svgAddress = (svg: string) =>
  `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;

const VIEW_BOX = /viewBox\s*=\s*(["'])\s*[\d.-]+\s+[\d.-]+\s+([\d.]+)\s+([\d.]+)\s*\1/i;

/** How large a drawing is meant to be. */
function svgSize(svg: string) {
  const [, , boxWidth, boxHeight] = VIEW_BOX.exec(svg) ?? [];
  const width = boxWidth ?? /\bwidth\s*=\s*["']([\d.]+)/i.exec(svg)?.[1];
  const height = boxHeight ?? /\bheight\s*=\s*["']([\d.]+)/i.exec(svg)?.[1];
  return { width: Number(width) || DEFAULT_WIDTH, height: Number(height) || DEFAULT_HEIGHT };
}

/** Twice the size of the drawing, unless that is more than most programs take. */
export function pngSize(svg: string) {
  const { width, height } = svgSize(svg);
  const scale = Math.min(2, LONGEST_EDGE / Math.max(width, height));
  return { width: Math.round(width * scale), height: Math.round(height * scale) };
}

export function downloadSvg(svg: string, fileBaseName: string) {
  triggerBlobDownload(
    new Blob([svg], { type: "image/svg+xml;charset=utf-8" }),
    `${fileBaseName}.svg`,
  );
}

export async function downloadPng(svg: string, fileBaseName: string) {
  const image = new Image();
  // Read from an object address, a drawing with HTML in it would lock the canvas.
  image.src = svgAddress(svg);
  await image.decode().catch(() => {
    throw new Error("Unable to rasterize SVG");
  });
  const canvas = Object.assign(document.createElement("canvas"), pngSize(svg));
  canvas.getContext("2d")?.drawImage(image, 0, 0, canvas.width, canvas.height);
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  if (png) triggerBlobDownload(png, `${fileBaseName}.png`);
}
