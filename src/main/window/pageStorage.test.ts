import { session } from "electron";
import { expect, test, vi } from "vitest";
import { isQuitting } from "../quit";
import { writePageStorage, writePageStorageSoon } from "./pageStorage";

vi.mock("../quit", () => ({ isQuitting: vi.fn(() => false) }));
vi.mock("electron", () => ({ session: { defaultSession: { flushStorageData: vi.fn() } } }));

test("who types without a pause has it written a few times a second, and all of it at a quit", () => {
  vi.useFakeTimers();
  const written = vi.mocked(session.defaultSession.flushStorageData);
  for (let letter = 0; letter < 50; letter++) {
    writePageStorageSoon();
    vi.advanceTimersByTime(40);
  }
  expect(written.mock.calls.length).toBeGreaterThan(4);
  expect(written.mock.calls.length).toBeLessThan(10);

  writePageStorageSoon();
  written.mockClear();
  writePageStorage();
  vi.mocked(isQuitting).mockReturnValue(true);
  writePageStorageSoon();
  expect(written).toHaveBeenCalledTimes(2);
  vi.runAllTimers();
  expect(written).toHaveBeenCalledTimes(2);
});
