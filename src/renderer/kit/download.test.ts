// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { triggerBlobDownload } from "./download";

test("a gateway's page is not saved as the file in whose place it came", () => {
  const page = new Blob(["<html>"], { type: "text/html; charset=utf-8" });
  expect(() => triggerBlobDownload(page, "plan.pdf")).toThrow("502");
  expect(() => triggerBlobDownload(page, "plan.HTM")).not.toThrow();
});
