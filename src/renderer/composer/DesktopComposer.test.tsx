// @vitest-environment happy-dom
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { changeChat, ownChat, readChat } from "@/renderer/client/chats/chatRecords";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { DesktopComposer } from "./DesktopComposer";
import { attachFiles } from "./draftFiles";
import { moveDraft, putInFront } from "./drafts";

vi.mock("./draftFiles", () => ({ attachFiles: vi.fn() }));

const page = document.createElement("div");
const onSend = vi.fn();
let root: Root;

beforeEach(() => {
  document.body.append(page);
  root = createRoot(page);
  onSend.mockReset();
});
afterEach(() => act(() => root.unmount()));

async function show(chatId: string, isStreaming = false) {
  const nothing = () => {};
  await act(() =>
    root.render(
      <LocaleProvider>
        <DesktopComposer
          chatId={chatId}
          onSend={onSend}
          codingAgent={null}
          isHostOffline={false}
          isStreaming={isStreaming}
          onStop={nothing}
          isFocused
          onRequestFocus={nothing}
        />
      </LocaleProvider>,
    ),
  );
}

const field = () => page.querySelector("textarea") as HTMLTextAreaElement;

/** Answers whether the text box was kept from taking the key itself. */
async function press(key: KeyboardEventInit & { keyCode?: number }) {
  const event = new KeyboardEvent("keydown", {
    key: "Enter",
    bubbles: true,
    cancelable: true,
    ...key,
  });
  await act(() => field().dispatchEvent(event));
  return event.defaultPrevented;
}

test("only a plain Enter sends, and never a word that is still being composed", async () => {
  changeChat("a", { text: " 你好\n" });
  await show("a");
  for (const key of [
    { shiftKey: true },
    { ctrlKey: true },
    { metaKey: true },
    { altKey: true },
    { isComposing: true },
    { keyCode: 229 },
  ]) {
    expect(await press(key), JSON.stringify(key)).toBe(false);
  }
  await show("a", true);
  expect(await press({})).toBe(true);
  const photo = { id: "photo", fileName: "a.png", mimeType: "", url: "", percent: 50 };
  changeChat("a", { uploads: [photo] });
  await show("a");
  await press({});
  // Two drafts have come together.
  const files = Array.from({ length: 6 }, (_, count) => ({ ...photo, id: `${count}` }));
  changeChat("a", { uploads: [], files });
  await press({});
  expect(onSend).not.toHaveBeenCalled();
  expect(readChat("a").fileError).toBe("每条消息最多 5 个附件");

  changeChat("a", { files: [] });
  await press({});
  await press({});
  expect(onSend.mock.calls).toEqual([[{ text: "你好", attachments: [] }]]);
  expect(field().value).toBe("");
});

test("every chat keeps its draft, until another one takes it over", async () => {
  changeChat("new", { text: "for the next turn" });
  changeChat("a", { text: "in a" });
  await show("a");
  expect(field().value).toBe("in a");
  field().setSelectionRange(0, 0);
  await show("new");
  expect(field().selectionEnd).toBe("for the next turn".length);
  await show("b");
  expect(field().value).toBe("");

  await act(() => moveDraft("new", "b"));
  await act(() => putInFront(ownChat("b"), { text: "not sent" }));
  expect(field().value).toBe("not sent\nfor the next turn");
  await show("new");
  expect(field().value).toBe("");
});

test("a word that is being composed is not torn by a question that comes back", async () => {
  changeChat("a", { text: "ni" });
  await show("a");
  const compose = (type: string) =>
    act(() => field().dispatchEvent(new CompositionEvent(type, { bubbles: true })));
  await compose("compositionstart");
  await act(() => putInFront(ownChat("a"), { text: "not sent" }));
  expect(field().value).toBe("ni");
  changeChat("a", { text: "你" });
  await compose("compositionend");
  expect(field().value).toBe("not sent\n你");
});

test("files come in by drop and paste as far as they can be attached, and it says which can", async () => {
  const files = [
    new File(["x"], "photo.png", { type: "image/png" }),
    new File(["x"], "NOTES.MD"),
    new File(["x"], "report.pdf", { type: "application/pdf" }),
    new File(["x"], "scan.bmp", { type: "image/bmp" }),
  ];
  async function give(how: "drop" | "paste") {
    const event = new Event(how, { bubbles: true, cancelable: true });
    const data = { types: ["Files"], files, getData: () => "" };
    Object.assign(event, { dataTransfer: data, clipboardData: data });
    await act(() => field().dispatchEvent(event));
    return event.defaultPrevented;
  }

  await show("a", true);
  // Claimed all the same, or the window would open the file.
  expect(await give("drop")).toBe(true);
  expect(await give("paste")).toBe(false);
  expect(attachFiles).not.toHaveBeenCalled();
  await show("a");
  await give("drop");
  expect(readChat("a").fileError).toContain("仅图片与 txt/md/csv/json");
  await give("paste");
  const names = vi.mocked(attachFiles).mock.calls.map(([, files]) => files.map(({ name }) => name));
  expect(names).toEqual([["photo.png", "NOTES.MD"], ["photo.png"]]);
});
