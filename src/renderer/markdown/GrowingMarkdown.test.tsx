// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { GrowingMarkdown } from "./GrowingMarkdown";

vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);

const components = {};

/** Draws a text again and again in one place; answers what then stands there. */
function page() {
  const host = document.createElement("div");
  const root = createRoot(host);
  return (source: string) => {
    const text = <GrowingMarkdown source={source} components={components} isStreaming={false} />;
    act(() => root.render(text));
    return host;
  };
}

const texts = {
  lists:
    "# a\n\n1. one\n\n1. two\n   more\n\n   para\n2. three\n- b\n  - c\n\n- [ ] d\n\n* other\n",
  "blocks with empty lines":
    "```js\na\n\n\nb\n```\n> q\n> r\nlazy\n\n$$\nx\n\ny\n$$\nend\n~~~\n```\n~~~~\nx\n***\na\n---\n",
  tables: "before\n| a | b |\n|--|--|\n| 1 | **2** |\nafter\n\n| x\n\n<div>\n\n<b>x</b>\n",
  "lines that change their mind":
    "- a\n-\n- b\n--\n* * *\n1. a\n\n1\n\n2. b\n2) c\ntext\n#\n#x\n``` a`b\n***c***\n+\n\n    code\n\n    more\n\n> q\n\n> r\n***\n\n***bold***\n",
  "targets that come later":
    "see [x][d], [e] and [^1]\n\n- [d]\n\n[d]: http://x.y/z\n\n[^1]: a **b**\n    c\n[e]: /q",
};

test.each(Object.entries(texts))("reads %s alike, however they arrive", (_, text) => {
  const drawn = page()(text).innerHTML;
  const draw = page();
  for (let length = 1; length < text.length; length++) draw(text.slice(0, length));
  expect(draw(text).innerHTML).toBe(drawn);
});
