import { expect, test } from "vitest";
import { acceptHunk, acceptHunks } from "./documentRevisions";

const base = `# Plan

Watch it for two hours. 灰度先放 20 人，观察两小时，再放下一批。

- Ask Ann
- Watch it for two hours

Never on a Friday.`;

/** The last one of several same passages is meant. */
function propose(before: string, after: string, offset = base.lastIndexOf(before)) {
  const place = before ? base.lastIndexOf(before) : offset;
  const proposedBody = base.slice(0, place) + after + base.slice(place + before.length);
  const hunk = { id: "hunk", before, after, startOffset: offset };
  return { documentId: "plan", baseBody: base, proposedBody, hunks: [hunk], hunk };
}
const longer = propose("两小时", "四小时");
const other = propose("20 人", "半数用户");
const item = propose("two hours", "four hours");
const added = propose("", "\n- Ask Ben", base.indexOf("Ann") + 3);
const gone = propose("\n\nNever on a Friday.", "");

test.each([
  ["the text that it was made for", longer, base, base.replace("两小时", "四小时")],
  ["another line changed", longer, base.replace("Ann", "Eve"), /观察四小时.*\n\n- Ask Eve/],
  ["its own line changed", longer, base.replace("20 人", "50 人"), /50 人，观察四小时，再放/],
  [
    "lines above it that are gone",
    item,
    base.slice(base.indexOf("- Ask")),
    /^- .*\n- .* four hours/,
  ],
  [
    "the same words elsewhere",
    item,
    base,
    base.replace("Ann\n- Watch it for two", "Ann\n- Watch it for four"),
  ],
  ["only the same words elsewhere", item, base.replace("\n- Watch it for two hours", ""), null],
  [
    "words added right before it",
    other,
    base.replace("20 人", "约 20 人"),
    /先放 约 半数用户，观察/,
  ],
  [
    "a paragraph of its own by now",
    propose("再放下一批。", "下周继续。"),
    base.replace("再放", "全部打勾。\n\n再放"),
    /全部打勾。\n\n下周继续。\n\n- Ask/,
  ],
  ["other words in its place", longer, base.replace("两小时", "一整天"), null],
  ["a word written into it", longer, base.replace("两小时", "两个小时"), null],
  [
    "the same letters added right before it",
    propose("再放下一批", "放给半数用户"),
    base.replace("再放", "再等等，再放"),
    /两小时，再等等，放给半数用户。/,
  ],
  ["itself already", longer, base.replace("两小时", "四小时"), null],
  ["itself already, beside the same word", propose("放", "推"), base.replace("再放", "再推"), null],
  ["an addition", added, base, base.replace("Ann", "Ann\n- Ask Ben")],
  [
    "an addition beside another one",
    added,
    base.replace("- Ask Ann", "- Ask Eve\n- Ask Ann"),
    /Eve\n- Ask Ann\n- Ask Ben\n/,
  ],
  ["an addition that is there already", added, base.replace("Ann", "Ann\n- Ask Ben"), null],
  ["a passage to take out", gone, base, base.slice(0, -20)],
  ["an empty text", longer, "", null],
])("a proposed passage finds its place in %s", (_, { hunk, ...revision }, body, expected) => {
  for (const wrongBy of [0, 3, -4]) {
    const moved = { ...hunk, startOffset: hunk.startOffset + wrongBy };
    const accepted = acceptHunk(body, revision, moved);
    if (expected instanceof RegExp) expect(accepted).toMatch(expected);
    else expect(accepted).toBe(expected);
  }
});

test.each([["ab"], ["ba"]])("two passages side by side are accepted one by one: %s", (order) => {
  const passages = [
    { id: "a", before: "灰度先放 20 人，", after: "" },
    { id: "b", before: "观察两小时，", after: "灰度先放 50 人，" },
  ];
  const hunks = passages.map((hunk) => {
    const startOffset = base.indexOf(hunk.before);
    return { ...hunk, startOffset };
  });
  const proposedBody = base.replace("灰度先放 20 人，观察两小时，", "灰度先放 50 人，");
  let accepted = { body: base, left: { documentId: "plan", baseBody: base, proposedBody, hunks } };
  for (const id of order) accepted = acceptHunks(accepted.body, accepted.left, [{ id }]);
  expect(accepted).toMatchObject({ body: proposedBody, left: { hunks: [] } });
});
