// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { useStreamingMarkdownSnapshot } from "./streamedText";

vi.useFakeTimers();

const Text = ({ text, isStreaming }: { text: string; isStreaming: boolean }) =>
  useStreamingMarkdownSnapshot(text, isStreaming);

test("a text that is written is drawn a few times a second, and whole in the end", () => {
  const host = document.createElement("div");
  const root = createRoot(host);
  const give = (text: string, isStreaming = true) =>
    act(() => root.render(<Text text={text} isStreaming={isStreaming} />));
  const drawn = () => host.textContent?.length;

  give("");
  const draws = new Set<number | undefined>();
  for (let length = 1; length <= 24; length++) {
    give("x".repeat(length));
    act(() => vi.advanceTimersByTime(50));
    draws.add(drawn());
  }
  expect(draws.size).toBeLessThanOrEqual(5);
  give("x".repeat(25), false);
  act(() => vi.advanceTimersByTime(0));
  expect(drawn()).toBe(25);
});
