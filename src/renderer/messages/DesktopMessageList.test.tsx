// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import type { UiMessage } from "./chatMessage";
import { DesktopMessageList } from "./DesktopMessageList";
import { createMessageTimes } from "./messageTimes";
import { CallQuestionProvider } from "./tools/callQuestion";

const timeOf = createMessageTimes();
const regenerated: string[] = [];
const regenerate = (id: string) => void regenerated.push(id);

let page: HTMLElement;
let root: ReturnType<typeof createRoot>;

beforeEach(() => {
  page = document.body.appendChild(document.createElement("main"));
  root = createRoot(page);
});

afterEach(async () => {
  await act(() => root.unmount());
  page.remove();
});

function show(messages: UiMessage[], { isStreaming = false, asked = "" } = {}) {
  return act(() =>
    root.render(
      <LocaleProvider>
        <CallQuestionProvider value={({ tool }) => <p>May {tool.toolCallId} run?</p>}>
          <DesktopMessageList
            messages={messages}
            sessionId="s"
            isStreaming={isStreaming}
            agent={{ name: "Agent" }}
            user={{ name: "User" }}
            resolveMessageCreatedAt={timeOf}
            askedCall={asked ? { messageId: "a", toolCallId: asked } : null}
            onRegenerate={regenerate}
          />
        </CallQuestionProvider>
      </LocaleProvider>,
    ),
  );
}

const buttonsNamed = (name: string) =>
  [...page.querySelectorAll("button")].filter(
    (button) => (button.getAttribute("aria-label") ?? button.textContent) === name,
  );

const press = (name: string) => act(() => buttonsNamed(name)[0]?.click());

function message(id: string, role: UiMessage["role"], ...parts: UiMessage["parts"]): UiMessage {
  return { id, role, parts };
}

const text = (written: string) => ({ type: "text", text: written }) as const;

function shellCall(toolCallId: string, output?: string): UiMessage["parts"][number] {
  const call = { type: "dynamic-tool", toolName: "desktop_shell_run", toolCallId } as const;
  const input = { command: "ls" };
  if (output === undefined) return { ...call, state: "input-available", input };
  return { ...call, state: "output-available", input, output };
}

const question = message("q", "user", text("What is here?"));

test("what the user has opened stays open while the answer goes on, and after it", async () => {
  const answer = (...parts: UiMessage["parts"]) => message("a", "assistant", ...parts);
  await show([question, answer(shellCall("1", "notes.md"))], { isStreaming: true });
  await press("▶执行命令ls");
  expect(page.textContent).toContain("notes.md");

  await show([question, answer(shellCall("1", "notes.md"), text("One file."))], {
    isStreaming: true,
  });
  const stored = answer(shellCall("1", "notes.md"), text("One file."));
  await show([question, stored, message("q2", "user", text("Thanks"))]);
  expect(page.textContent).toContain("notes.md");
});

test("what is asked about a call stands open in its block, and nowhere else", async () => {
  const calls = message("a", "assistant", shellCall("1"), shellCall("2"));
  await show([question, calls], { isStreaming: true, asked: "2" });
  expect(page.textContent?.match(/May \d run\?/g)).toEqual(["May 2 run?"]);
});

test("only the first answer to a question can be made anew, and none while a turn runs", async () => {
  const answers = ["a", "b"].map((id) => message(id, "assistant", text(id)));
  await show([question, ...answers]);
  for (const row of page.querySelectorAll("article")) {
    await act(() => row.dispatchEvent(new FocusEvent("focusin", { bubbles: true })));
  }
  await press("重新生成此条回复");
  expect(regenerated).toEqual(["a"]);
  expect(buttonsNamed("重新生成此条回复")).toHaveLength(1);

  await show([question, ...answers, { ...question, id: "q2" }], { isStreaming: true });
  expect(buttonsNamed("重新生成此条回复")[0]?.getAttribute("aria-disabled")).toBe("true");
  expect(page.querySelector("[data-agent-reply-placeholder]")?.textContent).toContain("正在思考");
});
