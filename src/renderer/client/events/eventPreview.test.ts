import { expect, test } from "vitest";
import { feedMarkdownPreview } from "./eventPreview";

test.each([
  ["# Plan\n\nWe **ship** `v1`\nsoon\n\n```sh\nmake all\n```", "Plan We ship v1 soon make all"],
  ["a<br>b ![picture](/p.png)[link](/x) &amp; \\*", "ab link & *"],
  ["<div>\nraw\n</div>\n\n- one\n- two\n\n> ~~three~~", "one two three"],
  ["<style> 冲突\n\n用 List<String> 存 <b>粗</b>", "<style> 冲突 用 List<String> 存 粗"],
  ["[结论]: 周三上线\n[时间]: 12:30\n[见]: /events/a", "[结论]: 周三上线 [时间]: 12:30"],
  ["| A | B |\n|---|---|\n| 1 | 2 |", "A B 1 2"],
  ["Shown\n\n<!-- meta -->\nfor agents", "Shown"],
  ["```\n<!-- meta -->\n```\nShown", "<!-- meta --> Shown"],
  ["Text <!-- meta --> goes on", "Text goes on"],
  ["长".repeat(300), "长".repeat(200)],
])("the preview of %j", (markdown, preview) => {
  expect(feedMarkdownPreview(markdown)).toBe(preview);
});

test("half a picture's address is never read as text", () => {
  const picture = `![](data:image/png;base64,${"A".repeat(9000)})`;
  expect(feedMarkdownPreview(`一\n${picture}\n二`)).toBe("一");
});
