// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { useSmoothStream, useStreamingMarkdownSnapshot } from "./streamedText";

vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
vi.useFakeTimers();

interface TextProps {
  hook(text: string, isStreaming: boolean): string;
  text: string;
  isStreaming: boolean;
}

const Text = ({ hook, text, isStreaming }: TextProps) => hook(text, isStreaming);

/** Draws what a hook makes of the texts that it is given. */
function use(hook: TextProps["hook"]) {
  const host = document.createElement("div");
  const root = createRoot(host);
  return {
    give: (text: string, isStreaming = true) =>
      act(() => root.render(<Text hook={hook} text={text} isStreaming={isStreaming} />)),
    drawn: () => host.textContent?.length,
  };
}

const frame = () => act(() => vi.advanceTimersToNextFrame());

test("a burst types itself out, and the rest shows at once when the answer ends", () => {
  const { give, drawn } = use(useSmoothStream);
  give("");
  give("x".repeat(100));
  const steps: number[] = [];
  for (let before = 0; before < 100; before += steps.at(-1) ?? 0) {
    frame();
    steps.push((drawn() ?? 0) - before);
  }
  expect(steps).toEqual([25, 19, 14, 11, 6, 5, 4, 3, 2, 2, 2, 2, 2, 1, 1, 1]);

  give("x".repeat(140));
  give("x".repeat(140), false);
  frame();
  expect(drawn()).toBe(140);
  give("short");
  frame();
  expect(drawn()).toBe(5);
});

test("a text that is written is drawn a few times a second, and whole in the end", () => {
  const { give, drawn } = use(useStreamingMarkdownSnapshot);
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
