// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, test, vi } from "vitest";
import { useDesktopAgentSessions } from "@/renderer/client/chats/chatSessionsStore";
import { refreshDesktopAuth } from "@/renderer/client/session/auth";
import { installTestHost } from "../../../dev/testing/host";
import { useNotificationInbox } from "./inbox/notificationInbox";
import { useDesktopAgentSessionsHost } from "./sessions/chatList";

const host = installTestHost();
const lists = ["/v1/notifications", "/v1/chat/sessions"];

function Frame() {
  useDesktopAgentSessionsHost();
  const { list } = useNotificationInbox();
  const chats = useDesktopAgentSessions(({ sessions }) => sessions);
  return `${list?.unreadCount} ${chats[0]?.title}`;
}

test("a service that takes longer than the next look is far still gets to answer", async () => {
  vi.useFakeTimers({ toFake: ["setInterval"] });
  const rename = (title: string) =>
    host.dev({
      patch: { record: "chatSession", id: "ses01", set: { title, activeRunId: "run1" } },
    });
  await rename("旧标题");
  await host.signIn("linyue");
  await refreshDesktopAuth();
  const page = document.createElement("div");
  const root = createRoot(page);
  await act(async () =>
    root.render(
      <MemoryRouter>
        <Frame />
      </MemoryRouter>,
    ),
  );
  await expect.poll(() => page.textContent).toBe("6 旧标题");

  await host.dev({ rules: lists.map((path) => ({ path, hold: "slow", times: 100 })) });
  await rename("新标题");
  await host.dev({ notify: { type: "MENTION", summary: "" } });
  const asked = async () =>
    (await Promise.all(lists.map(host.requests))).map(({ length }) => length);
  const before = await asked();
  await act(async () => vi.advanceTimersByTime(60_000));
  await expect.poll(asked).toEqual(before.map((count) => count + 1));
  await host.dev({ release: "slow" });
  await expect.poll(() => page.textContent).toBe("7 新标题");
  await act(() => root.unmount());
});
