// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { MarkdownFencedCodeBlock } from "./MarkdownFencedCodeBlock";

const code = "/* two\n   lines */\n\nconst a = 1;\n";

test("colours code line by line, and copies it as it is written", async () => {
  const writeText = vi.fn();
  vi.stubGlobal("navigator", { clipboard: { writeText } });
  const block = document.createElement("div");
  await act(async () =>
    createRoot(block).render(
      <LocaleProvider>
        <MarkdownFencedCodeBlock language="ts" code={code} />
      </LocaleProvider>,
    ),
  );
  const comments = [...block.querySelectorAll(".comment")].map(({ textContent }) => textContent);
  expect(comments).toEqual(["/* two", "   lines */"]);
  expect(block.querySelector(".number")?.textContent).toBe("1");
  await act(async () => block.querySelector("button")?.click());
  expect(writeText).toHaveBeenCalledWith(code);
});
