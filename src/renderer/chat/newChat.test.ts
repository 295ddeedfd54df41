import { expect, test } from "vitest";
import { requestDesktopNewChat, takeDesktopNewChatRequest } from "./newChat";
import { getFocusedSessionId, setFocusedPaneSession } from "./workspace/splitLayout";

test("a new chat empties the focused pane and is carried out once", () => {
  setFocusedPaneSession("a");
  expect(takeDesktopNewChatRequest()).toBe(false);
  requestDesktopNewChat();
  expect(getFocusedSessionId()).toBeNull();
  expect([takeDesktopNewChatRequest(), takeDesktopNewChatRequest()]).toEqual([true, false]);
});
