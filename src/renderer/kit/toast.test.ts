import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { removeToast, toast, toasts } from "./toast";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const messages = () => toasts.get().map(({ message }) => message);

test("each toast goes when its own time is up, or when it is removed", () => {
  toast.info("stays", 0);
  toast.success("saved");
  vi.advanceTimersByTime(1000);
  toast.error("failed");
  expect(messages()).toEqual(["stays", "saved", "failed"]);
  vi.advanceTimersByTime(2000);
  expect(messages()).toEqual(["stays", "failed"]);
  vi.advanceTimersByTime(1000);
  expect(messages()).toEqual(["stays"]);
  for (const { id } of toasts.get()) removeToast(id);
  expect(messages()).toEqual([]);
});
