import { expect, test } from "vitest";
import { createLastUsed } from "./lastUsed";

test("of what nobody uses, the longest left is forgotten, and nothing that is in use", () => {
  const chats = createLastUsed((state: string) => state === "open");
  chats.set("first", "open");
  for (let chat = 1; chat <= 20; chat++) chats.set(`${chat}`, "left");
  chats.get("1");
  chats.set("21", "left");
  expect(["first", "1", "2", "3"].map(chats.get)).toEqual(["open", "left", undefined, "left"]);
});
