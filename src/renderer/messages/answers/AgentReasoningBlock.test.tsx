// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { AgentReasoningBlock } from "./AgentReasoningBlock";

test("what an agent thinks folds up a moment after its end, unless it goes on by then", () => {
  vi.useFakeTimers();
  const page = document.createElement("main");
  const root = createRoot(page);
  function wait(isStreaming: boolean, ms: number) {
    act(() =>
      root.render(
        <LocaleProvider>
          <AgentReasoningBlock text="First the tests." isStreaming={isStreaming} />
        </LocaleProvider>,
      ),
    );
    act(() => vi.advanceTimersByTime(ms));
    return page.textContent;
  }

  expect(wait(true, 2100)).toBe("正在思考…First the tests.");
  expect(wait(false, 790)).toBe("思考了 3 秒First the tests.");
  expect(wait(true, 1000)).toBe("正在思考 · 3sFirst the tests.");
  expect(wait(false, 810)).toBe("思考了 1 秒");
});
