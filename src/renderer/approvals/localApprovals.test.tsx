// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DesktopApprovalDecision, PendingDesktopLocalApproval } from "@/bridge/approvals";
import type { DesktopApi } from "@/bridge/contract";
import { beginMemberScope } from "@/renderer/client/session/memberScope";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { KeyBarrier } from "@/renderer/kit/keys";
import { toasts } from "@/renderer/kit/toast";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { DesktopLocalApproval } from "./DesktopLocalApproval";
import { DesktopLocalApprovalProvider } from "./DesktopLocalApprovalProvider";
import { findForeignApprovals, getDesktopLocalApprovalStoreState } from "./localApprovals";

type Listener = (value: never) => void;

/** Plays the host: what it tells the page, and what it is told. */
const listeners: Record<string, Listener> = {};
const decisions: DesktopApprovalDecision[] = [];
const declined: string[] = [];
let refusal: Error | undefined;
let isLate: true | undefined;
let allowlist: string[] = [];
const on = (name: string) => (listener: Listener) => {
  listeners[name] = listener;
};

window.api = {
  localExecutor: {
    onRequestApproval: on("request"),
    onCancelApproval: on("cancel"),
    onApprovalsPendingSummary: on("held"),
    resolveApproval: async (decision: DesktopApprovalDecision) => {
      if (refusal) throw refusal;
      decisions.push(decision);
      return { ok: true, isLate };
    },
    declineApproval: async (requestId: string) => void declined.push(requestId),
    setShellAllowlist: async (prefixes: string[]) => {
      allowlist = prefixes;
    },
    addShellAllowlistPrefix: async (prefix: string) => {
      allowlist = [...allowlist, prefix];
      return allowlist;
    },
  },
} as unknown as DesktopApi;

const tell = (event: string, value: unknown) => act(async () => listeners[event]?.(value as never));

const appear = (requestId: string, more: Partial<PendingDesktopLocalApproval> = {}) =>
  tell("request", {
    requestId,
    sessionId: "ses01",
    kind: "shell_run",
    summary: "Run command",
    command: "make",
    args: ["test", requestId],
    ...more,
  });

const readOn = () => act(() => vi.advanceTimersByTimeAsync(1000));

async function ask(...request: Parameters<typeof appear>) {
  await appear(...request);
  await readOn();
}

function answerWith(state: string): UiMessage {
  const call = { type: "dynamic-tool", toolName: "desktop_shell_run", toolCallId: "call1", state };
  const part = { ...call, input: { command: "git", args: ["log"] }, approval: { id: "apr1" } };
  return { id: "msg1", role: "assistant", parts: [part] } as unknown as UiMessage;
}

let root: ReturnType<typeof createRoot>;

interface Scene {
  messages?: UiMessage[];
  running?: boolean;
  dialog?: boolean;
}

/** Two panes, of which the first has the user's attention. */
function draw({ messages = [], running = true, dialog = false }: Scene = {}) {
  return act(() =>
    root.render(
      <LocaleProvider>
        {["ses01", "ses02"].map((sessionId, index) => (
          <DesktopLocalApprovalProvider
            key={sessionId}
            sessionId={sessionId}
            isFocused={index === 0}
          >
            <DesktopLocalApproval
              sessionId={sessionId}
              messages={index === 0 ? messages : []}
              running={running}
            />
          </DesktopLocalApprovalProvider>
        ))}
        {dialog && <KeyBarrier />}
      </LocaleProvider>,
    ),
  );
}

const queue = () => getDesktopLocalApprovalStoreState().queue.map(({ requestId }) => requestId);
const shown = () => [...document.querySelectorAll("pre")].map((line) => line.textContent);

async function press(key: string, init: KeyboardEventInit = {}, place = document.body) {
  const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...init });
  await act(async () => place.dispatchEvent(event));
}

function click(label: string) {
  const buttons = [...document.querySelectorAll<HTMLElement>("button")];
  return act(async () => buttons.find(({ textContent }) => textContent === label)?.click());
}

beforeEach(async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.useFakeTimers();
  beginMemberScope(null);
  decisions.length = 0;
  declined.length = 0;
  refusal = undefined;
  isLate = undefined;
  // There is no layout here that would tell.
  document.elementFromPoint = () => document.querySelector("small");
  root = createRoot(document.body.appendChild(document.createElement("div")));
  await draw();
});
afterEach(async () => {
  await act(() => root.unmount());
  vi.useRealTimers();
});

test("keys answer the newest request of the focused pane, and nothing under a dialog", async () => {
  await ask("a");
  await ask("b", { sessionId: "ses02" });
  await draw({ dialog: true });
  await press("Escape");
  await draw();
  await press("Enter");
  await press("Escape", { repeat: true });
  expect(decisions).toEqual([]);

  await press("Enter", { ctrlKey: true });
  await press("Escape");
  expect(decisions).toEqual([{ requestId: "a", approved: true }]);
  expect(queue()).toEqual(["b"]);
});

test("a key that is to send a text allows nothing", async () => {
  const field = document.body.appendChild(document.createElement("textarea"));
  await ask("a");
  field.value = "不要！";
  await press("Enter", { ctrlKey: true }, field);
  expect(decisions).toEqual([]);
  field.value = "";
  await press("Enter", { ctrlKey: true }, field);
  expect(decisions).toEqual([{ requestId: "a", approved: true }]);
  field.remove();
});

test("a request takes no answer in the moment in which it appears", async () => {
  await appear("a");
  await press("Enter", { ctrlKey: true });
  await readOn();
  await appear("b");
  expect(shown()).toEqual(["make test b"]);
  await press("Escape");
  await click("允许");
  expect(decisions).toEqual([]);
  await readOn();
  await press("Escape");
  expect(decisions).toEqual([{ requestId: "b", approved: false }]);
  expect(shown()).toEqual(["make test a"]);

  await readOn();
  await appear("a", { permission: "make test a" });
  await click("总是允许");
  expect(decisions).toHaveLength(1);

  // A slow computer takes half a second for each frame.
  const nextFrame = window.requestAnimationFrame;
  const frames = vi.spyOn(window, "requestAnimationFrame");
  frames.mockImplementation((begin) => nextFrame(() => setTimeout(begin, 500)));
  await ask("c");
  await click("允许");
  expect(decisions).toHaveLength(1);
  await readOn();
  await click("允许");
  expect(decisions.at(-1)).toEqual({ requestId: "c", approved: true });
  frames.mockRestore();
});

test("a request that nobody knows any more goes with a word; any other failure leaves it", async () => {
  await ask("a");
  refusal = new Error("approval decide failed (502): bad gateway");
  await click("允许");
  expect(queue()).toEqual(["a"]);
  refusal = new Error("Error invoking remote method: Error: Unknown approval request: a");
  await click("允许");
  expect(queue()).toEqual([]);
  expect(toasts.get().at(-1)).toMatchObject({ type: "INFO" });
});

test("whoever refuses what was allowed elsewhere before is told so", async () => {
  isLate = true;
  toasts.set([]);
  await ask("a");
  await click("允许");
  expect(toasts.get()).toEqual([]);
  await ask("b");
  await press("Escape");
  expect(toasts.get()).toMatchObject([{ message: expect.stringContaining("此前已答复") }]);
});

test("what the user always allows is kept in the host, for one person only", async () => {
  const lin = { personId: "lin", organizationId: "qingyu" };
  await act(async () => beginMemberScope(lin));
  const permission = "cd '/a b' && make test 'a  b'";
  await ask("a", { permission });
  await click("总是允许");
  expect(allowlist).toEqual([permission]);
  await act(async () => beginMemberScope({ ...lin, personId: "chen" }));
  expect(allowlist).toEqual([]);
  await act(async () => beginMemberScope(lin));
  expect(allowlist).toEqual([permission]);
  expect(decisions).toEqual([{ requestId: "a", approved: true }]);
});

test("a question names the folder that its chat does not show", async () => {
  await ask("a", { borrowedFolder: "/elsewhere", cwdRelative: "src" });
  expect(document.body.textContent).toContain("工作目录 /elsewhere/src");
});

test("only what the host takes a lasting permission for can be allowed for ever", async () => {
  const call = { kind: "mcp_call", command: undefined, args: undefined } as const;
  await ask("a", { ...call, tool: "fs__write_file" });
  await click("总是允许此工具");
  expect(decisions).toEqual([]);
  await ask("b", { ...call, tool: "maps__geo", permission: "maps__geo" });
  await click("总是允许此工具");
  expect(allowlist).toContain("maps__geo");
});

test("what an answer asks is one request with what the host asks, and ends with its call", async () => {
  const asking = answerWith("approval-requested");
  await draw({ messages: [asking] });
  await ask("desktop-approval:apr1", { toolCallId: "call1" });
  expect(queue()).toEqual(["desktop-approval:apr1"]);
  // Its buttons stand in the block of the call.
  expect(shown()).toEqual([]);

  await draw();
  await press("Escape");
  await draw({ messages: [{ ...asking }] });
  expect(queue()).toEqual([]);

  await ask("own", { toolCallId: "call1" });
  await draw({ messages: [answerWith("output-available")] });
  expect(queue()).toEqual([]);
});

test("a question out of view counts once, until it is answered elsewhere", async () => {
  const count = () => findForeignApprovals(getDesktopLocalApprovalStoreState(), []).count;
  const hold = (pendingBySession: Record<string, number>) => tell("held", { pendingBySession });
  // One for another computer is known by the answer only.
  await draw({ messages: [answerWith("approval-requested")] });
  expect(count()).toBe(1);
  await hold({ ses01: 1 });
  expect(count()).toBe(1);
  await appear("desktop-approval:apr1");
  expect(count()).toBe(1);
  await hold({});
  expect(count()).toBe(0);
});

test("the end of a turn, a withdrawal and another session clear the queue", async () => {
  await ask("a");
  await ask("elsewhere", { sessionId: "ses03" });
  await draw({ running: false });
  expect(queue()).toEqual(["elsewhere"]);
  await tell("cancel", { requestId: "elsewhere" });
  expect(queue()).toEqual([]);
  expect(declined).toEqual(["a"]);

  await ask("b");
  await tell("held", { pendingBySession: { ses04: 2, ses01: 1, ses05: 0 }, total: 3 });
  const inbox = (...beside: string[]) =>
    findForeignApprovals(getDesktopLocalApprovalStoreState(), ["ses01", ...beside]);
  expect(inbox()).toEqual({ count: 2, firstSessionId: "ses04" });
  expect(inbox("ses04").count).toBe(0);
  await ask("c", { sessionId: "ses02" });
  expect(inbox()).toEqual({ count: 3, firstSessionId: "ses02" });
  await act(async () => beginMemberScope(null));
  expect(inbox()).toEqual({ count: 0, firstSessionId: null });
  expect(queue()).toEqual([]);
});
