import { compareTyping } from "./typing";

export const name = "A letter typed in a list of 1,000 tasks, to one in an empty text";
export const limit = 2;

export const measure = () =>
  compareTyping("- [ ] 检查：**确认**版本号与 `hash` 一致\n".repeat(1000));
