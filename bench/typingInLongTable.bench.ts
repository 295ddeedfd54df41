import { compareTyping } from "./typing";

export const name = "A letter typed in a table of 300 rows, to one in an empty text";
export const limit = 2;

const row = "| 12 | 模块**一** | 陈默 | `done` | 这一行的说明，见 [手册](/docs/handbook) |\n";

export const measure = () =>
  compareTyping(
    `| 编号 | 名称 | 负责人 | 状态 | 备注 |\n|---|---|---|---|---|\n${row.repeat(300)}`,
  );
