export const LIGHTBOX_MIN_SCALE = 1;
export const LIGHTBOX_MAX_SCALE = 4;
const LIGHTBOX_ZOOM_STEP = 0.35;
const WHEEL_FACTOR = 0.0022;

/** Up to here a picture counts as not enlarged. */
const ZOOMED = 1.05;

export interface Size {
  width: number;
  height: number;
}

/**
 * How wide a picture is drawn at first: whole and never enlarged. A long one, such as a page from a
 * telephone, fills the width instead and is scrolled.
 */
export function computeLightboxBaseWidth({ width, height }: Size, viewport: Size) {
  if (Math.min(width, height, viewport.width, viewport.height) <= 0) return 0;
  const isLong = height > 0.95 * viewport.height && height / width >= 1.35;
  if (isLong) return Math.min(width, viewport.width);
  return width * Math.min(viewport.width / width, viewport.height / height, 1);
}

/** In which directions a picture is larger than what can be seen of it. */
export const lightboxOverflowAxes = (picture: Size, viewport: Size) => ({
  horizontal: picture.width > viewport.width,
  vertical: picture.height > viewport.height,
});

export function clampLightboxScale(scale: number) {
  return Math.min(LIGHTBOX_MAX_SCALE, Math.max(LIGHTBOX_MIN_SCALE, scale));
}

export function nextLightboxScale(scale: number, direction: 1 | -1) {
  return clampLightboxScale(scale + direction * LIGHTBOX_ZOOM_STEP);
}

export function applyLightboxWheelDelta(scale: number, deltaY: number) {
  return clampLightboxScale(scale * Math.exp(-deltaY * WHEEL_FACTOR));
}

/** A press shows an enlarged picture whole again, any other one pixel for pixel. */
export function toggleLightboxScale(scale: number, naturalWidth: number, baseWidth: number) {
  if (scale > ZOOMED || baseWidth <= 0) return LIGHTBOX_MIN_SCALE;
  const oneToOne = naturalWidth / baseWidth;
  return oneToOne <= ZOOMED ? 2 : clampLightboxScale(oneToOne);
}
