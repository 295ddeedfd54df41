// @vitest-environment happy-dom
import { act, useState } from "react";
import { createRoot } from "react-dom/client";
import { createMemoryRouter, Outlet, RouterProvider, useNavigate } from "react-router";
import { afterEach, beforeEach, expect, test } from "vitest";
import { useLeaveGuard } from "@/renderer/kit/leaving";
import { QuestionDialog } from "@/renderer/kit/QuestionDialog";
import { useLeaveQuestions } from "./leaveQuestions";

let root: ReturnType<typeof createRoot>;
let router: ReturnType<typeof createMemoryRouter>;

function Frame() {
  useLeaveQuestions();
  return (
    <>
      <Outlet />
      <QuestionDialog confirmLabel="Leave" cancelLabel="Stay" />
    </>
  );
}

function Editor() {
  const [typed, setTyped] = useState("");
  const navigate = useNavigate();
  useLeaveGuard(typed !== "");
  function saveAndLeave() {
    setTyped("");
    void navigate("/docs");
  }
  return (
    <>
      <button type="button" onClick={() => setTyped("half a sentence")}>
        Type
      </button>
      <button type="button" onClick={() => setTyped("")}>
        Save
      </button>
      <button type="button" onClick={saveAndLeave}>
        Save and leave
      </button>
      <output>{typed}</output>
    </>
  );
}

beforeEach(async () => {
  const children = [{ path: "/docs/:slug", element: <Editor /> }, { path: "*" }];
  router = createMemoryRouter([{ element: <Frame />, children }], {
    initialEntries: ["/docs", "/docs/plan"],
  });
  root = createRoot(document.body.appendChild(document.createElement("div")));
  await act(() => root.render(<RouterProvider router={router} />));
  await press("Type");
});
afterEach(() => act(() => root.unmount()));

const path = () => router.state.location.pathname;
const questions = () => document.querySelectorAll("[role=alertdialog]").length;

function press(label: string) {
  const buttons = [...document.querySelectorAll("button")];
  return act(async () => buttons.find((button) => button.textContent === label)?.click());
}

test.each([
  ["a link", "/feed", () => router.navigate("/feed")],
  ["the way back", "/docs", () => router.navigate(-1)],
])("%s asks before it leads away from unsaved text", async (_name, target, go) => {
  await act(go);
  await press("Stay");
  expect(path()).toBe("/docs/plan");
  expect(document.querySelector("output")?.textContent).toBe("half a sentence");

  await act(go);
  await press("Leave");
  expect(path()).toBe(target);
});

test("of two moves one question is asked, and the later one is made", async () => {
  await act(() => router.navigate("/feed"));
  await act(() => router.navigate("/plugins"));
  expect(questions()).toBe(1);
  await press("Leave");
  expect(path()).toBe("/plugins");
  expect(questions()).toBe(0);
});

test("nothing is asked right after a save, nor on the way to another part of the screen", async () => {
  await act(() => router.navigate("/docs/plan?part=history"));
  expect(router.state.location.search).toBe("?part=history");
  await press("Save and leave");
  expect(path()).toBe("/docs");
  expect(questions()).toBe(0);
});

test("a save that ends while the question stands answers it", async () => {
  await act(() => router.navigate("/feed"));
  expect(questions()).toBe(1);
  await press("Save");
  expect(questions()).toBe(0);
  expect(path()).toBe("/feed");
});
