import { mkdtempSync, readdirSync, readFileSync, renameSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { replaceFile } from "./files";

vi.mock("node:fs", { spy: true });

test("on Windows a file is replaced as soon as nobody holds it open", () => {
  vi.spyOn(process, "platform", "get").mockReturnValue("win32");
  const folder = mkdtempSync(join(tmpdir(), "zavik-files-"));
  vi.mocked(renameSync).mockImplementationOnce(() => {
    throw new Error("EPERM");
  });
  replaceFile(join(folder, "settings.json"), "new");
  expect(readFileSync(join(folder, "settings.json"), "utf8")).toBe("new");
  expect(readdirSync(folder)).toEqual(["settings.json"]);
});
