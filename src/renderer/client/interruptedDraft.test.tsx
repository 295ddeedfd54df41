// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import { leaveBy } from "@/renderer/kit/leaving";
import { openQuestions } from "@/renderer/kit/questions";
import { useDraft } from "./draft";
import { beginMemberScope } from "./session/memberScope";

const lin = { personId: "lin", organizationId: "qingyu" };
const chen = { personId: "chen", organizationId: "qingyu" };

let type = (_typed: { name?: string; password?: string }) => {};

function Editor() {
  const record = { name: "Scout", password: "" };
  const draft = useDraft("agent:scout", record, JSON.stringify, { password: "" });
  type = draft.change;
  return <output>{draft.value.name + draft.value.password}</output>;
}

/** Opens the record on a new screen, and tells what stands in its field. */
async function open() {
  const page = document.createElement("div");
  const root = createRoot(page);
  await act(() => root.render(<Editor />));
  return { name: page.textContent, close: () => act(() => root.unmount()) };
}

test("what the end of a session interrupts waits for its writer alone, unless they let it go", async () => {
  beginMemberScope(lin);
  const first = await open();
  await act(() => type({ name: "Scout II", password: "hush" }));
  beginMemberScope(null);
  await first.close();

  beginMemberScope(chen);
  const chens = await open();
  expect(chens.name).toBe("Scout");
  await chens.close();

  beginMemberScope(lin);
  const second = await open();
  expect(second.name).toBe("Scout II");
  const signedOut = leaveBy(async () => beginMemberScope(null));
  openQuestions.get()[0]?.answer("");
  await signedOut;
  await second.close();

  beginMemberScope(lin);
  const third = await open();
  expect(third.name).toBe("Scout");
  await leaveBy(async () => {
    // The service takes its time, and the writer goes on.
    await act(() => type({ name: "Scout III" }));
    beginMemberScope(chen);
  });
  await third.close();

  beginMemberScope(lin);
  const fourth = await open();
  expect(fourth.name).toBe("Scout III");
  await fourth.close();
});
