// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, test } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { CommentMarkdown } from "./CommentMarkdown";

/** What is drawn, in short: chips in brackets, the pictures of a gallery in braces. */
async function draw(body: string) {
  const place = document.createElement("div");
  const root = createRoot(place);
  const mentions = [{ userId: "u1", label: "Ann Lee" }];
  await act(async () =>
    root.render(
      <LocaleProvider>
        <MemoryRouter>
          <CommentMarkdown body={body} mentions={mentions} />
        </MemoryRouter>
      </LocaleProvider>,
    ),
  );
  for (const face of place.querySelectorAll("a [aria-hidden]")) face.remove();
  for (const chip of place.querySelectorAll("a")) chip.replaceWith(`[${chip.textContent}]`);
  for (const gallery of place.querySelectorAll("button")) {
    gallery.replaceWith(`{${gallery.querySelector("img")?.alt}}`);
  }
  for (const line of place.querySelectorAll("br")) line.replaceWith("/");
  const blocks = place.querySelectorAll("p, li, code");
  const text = place.textContent?.replace(/\s+/g, " ").trim();
  await act(() => root.unmount());
  return [text, blocks.length];
}

const picture = (id: string) => `![${id}](/api/chat/attachments/a/file)`;

test.each([
  ["hi @[Ann](user:u1), ask @[Bot](agent:b_1)", ["hi [Ann Lee], ask [Bot]", 1]],
  ["- **@[Ann](user:u1)** writes\n- @[Bot](agent:b_1) reads", ["[Ann Lee] writes [Bot] reads", 2]],
  ["`@[Ann](user:u1)` and @[Bo](user:u_2)", ["@[Ann](user:u1) and @Bo", 2]],
  [
    "预算 300$ 请@[US$ 组](agent:a)@[__init__](agent:b)看，@[a<b>c](agent:c)也是",
    ["预算 300$ 请[US$ 组][__init__]看，[a<b>c]也是", 1],
  ],
  [`5$ ${picture("US$ 报价")}\n${picture("_b_")}`, ["5$ {US$ 报价}{_b_}", 1]],
  ["hi @Ann Lee", ["hi [Ann Lee]", 1]],
  ["one\ntwo", ["one/ two", 1]],
  [`Look\n${picture("a")}\n${picture("b")}\n\n${picture("c")}`, ["Look {a}{b}{c}", 1]],
  [`看\n${picture("a")}\n${picture("b")}\n一\n二`, ["看 {a}{b} 一/ 二", 2]],
  [`${picture("a")}\nbetween\n${picture("b")}`, ["{a} between {b}", 1]],
  [" \n", ["", 0]],
])("%j is drawn as %j", async (body, drawn) => {
  expect(await draw(body)).toEqual(drawn);
});
