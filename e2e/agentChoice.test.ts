import { expect, test } from "vitest";
import { requests } from "./client";
import { signedInClient } from "./signedInClient";

const client = signedInClient({ reset: true, pace: 0 });

test("whoever has chosen an agent writes to it at once, and answers its questions by keys", async () => {
  const { page } = client;
  await page.getByRole("combobox", { name: "切换数字员工" }).click();
  await page.getByRole("option", { name: "行研小探 Scout" }).click();
  await page.getByRole("listbox").waitFor({ state: "hidden" });
  await page.keyboard.type("ask git log");
  await page.keyboard.press("Enter");

  const conversation = page.getByRole("region", { name: "对话", exact: true });
  await conversation.getByRole("button", { name: "允许", exact: true }).waitFor();
  const [turn] = await requests({ method: "POST", path: "/v1/chat/stream" });
  expect(turn?.body).toMatchObject({
    agentId: "scout",
    messages: [{ parts: [{ text: "ask git log" }] }],
  });

  await page.keyboard.press("Escape");
  await conversation.getByText("好的，已取消。").waitFor();
});
