import { beforeEach, expect, test, vi } from "vitest";
import { prepareDocumentImageForUpload } from "./uploadPreparation";

const MIB = 1024 * 1024;

function file(type: string, size: number, name = "a.png") {
  return new File([new Uint8Array(size)], name, { type });
}

const attempts: [width: number, height: number, type: string, quality: number][] = [];
let encodedSize = (_attempt: (typeof attempts)[number]) => 0;

/** Stands in for the browser's pictures, which know no more than their size here. */
function takePicturesOf(width: number, height: number) {
  vi.stubGlobal("createImageBitmap", async () => ({ width, height, close: () => {} }));
}

vi.stubGlobal(
  "OffscreenCanvas",
  class {
    constructor(
      readonly width: number,
      readonly height: number,
    ) {}
    getContext = () => ({ drawImage: () => {} });
    async convertToBlob({ type, quality }: { type: string; quality: number }) {
      const attempt: (typeof attempts)[number] = [this.width, this.height, type, quality];
      attempts.push(attempt);
      return Object.defineProperty(new Blob([], { type }), "size", { value: encodedSize(attempt) });
    }
  },
);

beforeEach(() => {
  attempts.length = 0;
  encodedSize = () => 1000;
});

test.each([
  ["", 0, "文件为空"],
  ["application/pdf", 6 * MIB, "图片超过 5MB 上限，请换更小文件或降低分辨率后重试"],
  ["", 10, "不支持的图片格式（支持 PNG、JPEG、WebP、GIF）"],
  ["image/svg+xml", 10, "不支持的图片格式（支持 PNG、JPEG、WebP、GIF）"],
  ["image/gif", 1.5 * MIB, "GIF 超过 1MB，请压缩后重试（动图不会自动压缩）"],
])("refuses a file of the type %j with %i bytes", async (type, size, message) => {
  await expect(prepareDocumentImageForUpload(file(type, size), "zh")).rejects.toThrow(message);
});

test.each(["image/jpg", "image/gif"])("leaves a small %s as it is", async (type) => {
  const picture = file(type, MIB);
  expect(await prepareDocumentImageForUpload(picture, "zh")).toBe(picture);
});

test("makes a large picture smaller, first its quality and then its size", async () => {
  takePicturesOf(4000, 3000);
  encodedSize = ([width]) => (width > 1200 ? 2 * MIB : 100);
  const sent = await prepareDocumentImageForUpload(
    file("image/png", 3 * MIB, "holiday.final.png"),
    "zh",
  );
  expect([sent.name, sent.type]).toEqual(["holiday.final.webp", "image/webp"]);
  const sizes = new Set(attempts.map(([width, height]) => `${width}×${height}`));
  expect([...sizes]).toEqual(["1920×1440", "1632×1224", "1387×1040", "1178×883"]);
  const qualities = attempts.slice(0, 9).map(([, , , quality]) => quality.toFixed(2));
  expect(qualities.join()).toBe("0.88,0.81,0.74,0.67,0.60,0.53,0.46,0.39,0.78");
});

test("tries another kind when nothing fits, and says so when that fails, too", async () => {
  takePicturesOf(1000, 8000);
  encodedSize = ([, , type]) => (type === "image/webp" ? 6 * MIB : 2 * MIB);
  const large = file("image/webp", 2 * MIB, ".webp");
  const sent = await prepareDocumentImageForUpload(large, "zh");
  expect(sent.name).toBe("image.jpg");
  expect(attempts[0]?.slice(0, 2)).toEqual([240, 1920]);
  encodedSize = () => 6 * MIB;
  await expect(prepareDocumentImageForUpload(large, "en")).rejects.toThrow(
    "Could not process the image. Try another file.",
  );
});
