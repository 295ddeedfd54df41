// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { changeLines, openLines, resolveComposerQueryState, writeLines } from "./fieldText";

test.each([
  "",
  "\n\n one\n",
  "请@[陈默](user:u1)看\n@[a [b](agent:a_1)@[Ann](user:u1)",
  "@[Ann](user:u_1) a@b",
])("the field gives %j back as it was stored", (value) => {
  const state = openLines(value, []);
  expect(writeLines(state)).toBe(value.replace("[a [b]", "[a b]"));
  expect(state.selection.head).toBe(state.doc.content.size - 1);
});

test("a text that comes back in front of what is being written leaves that alone", () => {
  const state = openLines("第二条，xie", []);
  const changed = changeLines(state, "第一条\n第二条，xie");
  expect(writeLines(changed)).toBe("第一条\n第二条，xie");
  expect(changed.doc.lastChild).toBe(state.doc.lastChild);
  expect(changed.selection.head).toBe(changed.doc.content.size - 1);
});

test.each([
  ["mail a@b", null],
  ["请@陈", "mention:陈"],
  ["（＠an", "mention:an"],
  ["x\t@an", "mention:an"],
  ["x\t/sk", "skill:sk"],
  ["(/sk", null],
  ["请用 、sk", "skill:sk"],
  ["甲、乙", null],
  ["@a b", null],
  ["a /x @y", "mention:y"],
  ["@x /y", "skill:y"],
  ["@", "mention:"],
])("%j asks for %j", (before, found) => {
  const query = resolveComposerQueryState(before);
  expect(query && `${query.mode}:${query.query}`).toBe(found);
});
