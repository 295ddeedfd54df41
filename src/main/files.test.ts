import { mkdtempSync, readdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { chmod, rename } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { readFileIfThere, replaceFile, replaceOwnFile } from "./files";

vi.mock("node:fs", { spy: true });
vi.mock("node:fs/promises", { spy: true });

const refuse = (code: string) => () => {
  throw Object.assign(new Error(code), { code });
};

test.each([
  ["by whoever can wait", replaceFile, rename],
  ["at once", replaceOwnFile, renameSync],
])("on Windows a file is replaced as soon as nobody holds it open, %s", async (...each) => {
  const [, replace, renaming] = each;
  vi.spyOn(process, "platform", "get").mockReturnValue("win32");
  const folder = mkdtempSync(join(tmpdir(), "zavik-files-"));
  const path = join(folder, "settings.json");
  writeFileSync(path, "old");
  vi.mocked(renaming).mockImplementationOnce(refuse("EPERM"));
  vi.mocked(renaming).mockImplementationOnce(refuse("EBUSY"));
  await replace(path, "new");
  vi.mocked(readFileSync).mockImplementationOnce(refuse("EBUSY"));
  expect(readFileIfThere(path)).toBe("new");

  vi.mocked(renaming).mockImplementationOnce(refuse("ENOSPC"));
  await expect(async () => replace(path, "newer")).rejects.toThrow("ENOSPC");
  expect(readFileSync(path, "utf8")).toBe("new");
  expect(readdirSync(folder)).toEqual(["settings.json"]);
});

test("a file is replaced in a folder whose files all have the same permissions for good", async () => {
  const path = join(mkdtempSync(join(tmpdir(), "zavik-files-")), "notes.md");
  writeFileSync(path, "old");
  vi.mocked(chmod).mockImplementation(refuse("EPERM"));
  await replaceFile(path, "new");
  expect(readFileSync(path, "utf8")).toBe("new");
});
