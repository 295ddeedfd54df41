import { existsSync, realpathSync } from "node:fs";
import { expect, test, vi } from "vitest";
import { isThere, shownPath } from "./shownPath";

vi.mock("node:fs", { spy: true });

test("a question about a file on another computer does not look for it there", () => {
  vi.spyOn(process, "platform", "get").mockReturnValue("win32");
  const file = "\\\\server\\share\\plan.md";
  expect(shownPath("C:\\work", file)).toContain(file);
  expect(isThere("C:\\work", file)).toBe(false);
  expect(realpathSync).not.toHaveBeenCalled();
  expect(existsSync).not.toHaveBeenCalled();

  shownPath("\\\\server\\share\\work", file);
  expect(realpathSync).toHaveBeenCalled();
});
