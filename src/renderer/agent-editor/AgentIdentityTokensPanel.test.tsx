// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { QuestionDialog } from "@/renderer/kit/QuestionDialog";
import { toasts } from "@/renderer/kit/toast";
import { AgentIdentityTokensPanel } from "./AgentIdentityTokensPanel";

let root: ReturnType<typeof createRoot>;
const refused = async () => ({ ok: false, error: "没有权限" });
const calls = {
  createToken: vi.fn(refused),
  revealToken: vi.fn(async () => ({ ok: true, plainToken: "zvk_plain" })),
  rotateToken: vi.fn(refused),
  revokeToken: vi.fn(async () => ({ ok: true })),
  onChange: vi.fn(),
};

beforeEach(async () => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  const token = { id: "t1", name: "云端", prefix: "zvk_", expiresAt: null, lastUsedAt: null };
  await act(() =>
    root.render(
      <LocaleProvider>
        <AgentIdentityTokensPanel tokens={[token]} botOrgRole="VIEWER" {...calls} />
        <QuestionDialog confirmLabel="确认" cancelLabel="取消" />
      </LocaleProvider>,
    ),
  );
});
afterEach(() => act(() => root.unmount()));

function press(label: string) {
  const buttons = [...document.querySelectorAll("button")];
  return act(async () => buttons.findLast(({ textContent }) => textContent === label)?.click());
}

test("a token is shown once, and taken back only after a question", async () => {
  await press("复制");
  expect(document.querySelector("pre")?.textContent).toBe("zvk_plain");
  await press("关闭");

  await press("轮换");
  await press("确认");
  expect(toasts.get().at(-1)).toMatchObject({ type: "ERROR", message: "没有权限" });
  await press("吊销");
  await press("取消");
  expect(calls.revokeToken).not.toHaveBeenCalled();
  await press("吊销");
  await press("确认");
  expect(calls.revokeToken).toHaveBeenCalledExactlyOnceWith("t1");
  expect(calls.onChange).toHaveBeenCalledOnce();
});
