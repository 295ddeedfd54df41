import { compareTyping } from "./typing";

export const name = "A letter typed in the middle of a document of 100 KB, to one in an empty one";
export const limit = 2.5;

const part = `## 一节

这里写一段**普通的**文字，带有[链接](https://example.com)和 \`代码\`，长度和真的文档差不多。

- 第一项
- 第二项，*重要*

| 名称 | 数量 |
|---|---|
| 甲 | 1 |

`;

export const measure = () =>
  compareTyping(part.repeat(Math.ceil(100_000 / new TextEncoder().encode(part).length)));
