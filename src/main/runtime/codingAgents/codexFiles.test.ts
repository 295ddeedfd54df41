import { expect, test } from "vitest";
import { changedFiles } from "./codexFiles";

test("a change names the files that are there and will be lost", () => {
  const changes = [
    { path: "new.md", kind: { type: "add" }, diff: "a" },
    { path: "README.md", kind: { type: "add" }, diff: "b" },
    { path: "old.md", kind: { type: "update", move_path: "package.json" }, diff: "c" },
    { path: "old.txt", kind: { type: "delete" }, diff: "d" },
  ];
  expect(changedFiles({ changes }, process.cwd())).toEqual({
    "new.md": "a",
    "替换 / Replace: README.md": "b",
    "old.md → 替换 / Replace: package.json": "c",
    "删除 / Delete: old.txt": "d",
  });
});
