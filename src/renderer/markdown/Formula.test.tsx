// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { Formula } from "./Formula";
import { StreamingContext } from "./unclosedCode";

// Formulas are drawn on pages with a document type only.
vi.hoisted(() => Object.defineProperty(document, "compatMode", { value: "CSS1Compat" }));

test("a formula stays while its next command is being written", () => {
  const host = document.createElement("div");
  const root = createRoot(host);
  function draw(tex: string, isStreaming: boolean) {
    act(() =>
      root.render(
        <StreamingContext value={isStreaming}>
          <Formula tex={tex} isDisplayed />
        </StreamingContext>,
      ),
    );
    return host.firstElementChild?.innerHTML;
  }
  const begun = draw("a + b", true);
  expect(draw("a + b \\fra", true)).toBe(begun);
  expect(draw("a + b \\frac{1}{2}", true)).toContain("mfrac");
  expect(draw("a + b \\fra", false)).toContain("\\fra");
});

test("definitions of its own make no formula that the page cannot draw in time", () => {
  const host = document.createElement("div");
  const draw = (tex: string) => {
    act(() => createRoot(host).render(<Formula tex={tex} isDisplayed />));
    return host.innerHTML;
  };
  expect(draw("\\newcommand{\\v}[1]{\\mathbf{#1}} \\v{a}")).toContain("mathbf");
  expect(draw(`\\def\\a{${"x".repeat(400)}}${"\\a".repeat(400)}`)).not.toContain("math>");
});
