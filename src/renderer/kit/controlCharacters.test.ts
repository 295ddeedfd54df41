import { expect, test } from "vitest";
import { showControlCharacters } from "./controlCharacters";

test.each([
  ["notes-\u202etxt.sh", "notes-<U+202E>txt.sh"],
  ["rm\u200b -rf\u001b[2K\rls", "rm<U+200B> -rf<U+001B>[2K<U+000D>ls"],
  [`ls${"\u3164".repeat(900)}r\u200dm`, "ls<U+3164 × 900>r<U+200D>m"],
  ["a\tb\r\nc", "a\tb\r\nc"],
  ["你好 👩‍💻 می‌خواهم", "你好 👩‍💻 می‌خواهم"],
])("%j reads as %j", (text, shown) => {
  expect(showControlCharacters(text)).toBe(shown);
});
