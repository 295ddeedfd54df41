import { desktopCapturer, session } from "electron";
import { beforeEach, expect, test, vi } from "vitest";
import { registerMeetingRecordingDisplayMediaHandler } from "./computerSound";

const clientFrame = vi.hoisted(() => ({}));
vi.mock("./window/mainWindow", () => ({
  getMainWindow: () => ({ webContents: { mainFrame: clientFrame } }),
}));
vi.mock("electron", () => ({
  desktopCapturer: { getSources: vi.fn() },
  session: { defaultSession: { setDisplayMediaRequestHandler: vi.fn() } },
}));

const install = vi.mocked(session.defaultSession.setDisplayMediaRequestHandler);
const screens = [{ id: "screen:0:0" }, { id: "screen:1:0" }] as never[];

beforeEach(() => vi.clearAllMocks());

test.each([
  ["the client's page", clientFrame, async () => screens, { video: screens[0], audio: "loopback" }],
  ["a page in a detail window", {}, async () => screens, null],
  ["a page that is gone", null, async () => screens, null],
  ["the client's page on a computer without a screen", clientFrame, async () => [], null],
  ["the client's page while screens cannot be listed", clientFrame, () => Promise.reject(), null],
])("on Windows %s gets %#", async (_name, frame, listScreens, expected) => {
  vi.spyOn(process, "platform", "get").mockReturnValue("win32");
  vi.mocked(desktopCapturer.getSources).mockImplementation(listScreens);
  registerMeetingRecordingDisplayMediaHandler();
  const answer = await new Promise((resolve) =>
    install.mock.lastCall?.[0]?.({ frame } as never, resolve),
  );
  expect(answer).toEqual(expected);
});
