/*
 * Turns the pictures in the images folder and one table of sign-ups into rows for the `file`
 * table, reading everything from disk at once and synchronously.
 */
import { readdirSync, readFileSync } from "node:fs";
import { extname, join } from "node:path";
import type { FileKind, StoredFile } from "../store/documents";
import type { Rows } from "../store/store";

/**
 * The folder is found from this module's own place, so the working directory doesn't matter.
 */
const folder = join(import.meta.dirname, "images");

/**
 * No value holds a comma, so nothing needs quoting. The twelve days add up to 109 sign-ups, 86 of
 * them from referrals.
 */
const signups = `date,signups,source
day 1,4,referral
day 2,7,referral
day 3,6,newsletter
day 4,9,referral
day 5,8,referral
day 6,3,ad
day 7,5,ad
day 8,19,referral
day 9,14,referral
day 10,11,referral
day 11,14,referral
day 12,9,newsletter
`;

const kinds: Record<string, FileKind> = {
  cardanatomy: "documentImage",
  harbourposter: "imageAsset",
};

export function sampleFiles(): Rows {
  // A file's name is its id: "harbourposter.png" would lose four characters and become
  // "harbourposter", which `kinds` lists as an imageAsset. An id not listed there becomes a
  // chatAttachment. Names need an extension, and two that differ only in it would share an id.
  const images = readdirSync(folder).map((fileName): StoredFile => {
    const extension = extname(fileName);
    const id = fileName.slice(0, -extension.length);
    return {
      id,
      organizationId: "qingyu",
      kind: kinds[id] ?? "chatAttachment",
      fileName,
      mimeType: extension === ".png" ? "image/png" : "image/jpeg",
      bytes: new Uint8Array(readFileSync(join(folder, fileName))),
    };
  });
  return {
    file: [
      ...images,
      {
        id: "betasignups",
        organizationId: "qingyu",
        kind: "chatAttachment",
        fileName: "beta-signups.csv",
        mimeType: "text/csv",
        bytes: new TextEncoder().encode(signups),
      },
    ],
  };
}
