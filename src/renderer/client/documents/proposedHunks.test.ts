import { expect, test } from "vitest";
import { acceptHunk, acceptHunks, readProposal } from "./proposedHunks";

const base = `# Plan

Watch it for two hours. 灰度先放 20 人，观察两小时，再放下一批。

- Ask Ann
- Watch it for two hours

Never on a Friday.`;

/** An offset stands for itself and no words. */
function propose(text: string, ...changes: [before: string | number, after: string][]) {
  const hunks = changes.map(([place, after], index) => {
    const before = typeof place === "string" ? place : "";
    const startOffset = typeof place === "string" ? text.lastIndexOf(place) : place;
    return { id: `${index}`, before, after, startOffset };
  });
  return readProposal({ baseBody: text, hunks });
}
const longer = propose(base, ["两小时", "四小时"]);
const item = propose(base, ["two hours", "four hours"]);
const added = propose(base, [base.indexOf("Ann") + 3, "\n- Ask Ben"]);
const last = propose(base, [base.length, "\n\nNor on a Monday."]);
const gone = propose(base, ["\n\nNever on a Friday.", ""]);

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
  ["an item like its own, which is gone", propose("- 一\n- 一", ["一", "二"]), "- 一", null],
  ["two items like its own", propose("- 一", ["一", "二"]), "- 一\n- 一", null],
  ["other words in its place", longer, base.replace("两小时", "一整天"), null],
  ["a word written into it", longer, base.replace("两小时", "两个小时"), null],
  ["a word written right beside it", longer, base.replace("两小时", "两小时半"), null],
  ["itself already", longer, base.replace("两小时", "四小时"), null],
  ["an addition", added, base, base.replace("Ann", "Ann\n- Ask Ben")],
  [
    "an addition beside another one",
    added,
    base.replace("- Ask Ann", "- Ask Eve\n- Ask Ann"),
    /Eve\n- Ask Ann\n- Ask Ben\n/,
  ],
  ["an addition to a line that goes on by now", added, base.replace("Ann", "Ann or Eve"), null],
  ["an addition that is there already", added, base.replace("Ann", "Ann\n- Ask Ben"), null],
  ["an addition to the end", last, base, `${base}\n\nNor on a Monday.`],
  ["an addition to the end that is there already", last, `${base}\n\nNor on a Monday.`, null],
  ["a passage to take out", gone, base, base.slice(0, -20)],
  ["an empty text", longer, "", null],
])("a proposed passage finds its place in %s", (_, revision, body, expected) => {
  const [hunk] = revision.hunks;
  const accepted = hunk ? acceptHunk(body, revision, hunk) : undefined;
  if (expected instanceof RegExp) expect(accepted).toMatch(expected);
  else expect(accepted).toBe(expected);
});

test("words are found where the offset is a little wrong", () => {
  const { hunks } = item;
  const wrong = hunks.map((hunk) => ({ ...hunk, startOffset: hunk.startOffset - 4 }));
  expect(acceptHunks(base, readProposal({ ...item, hunks: wrong }), ["0"]).body).toBe(
    acceptHunks(base, item, ["0"]).body,
  );
});

const row = "| ? | ? |\n";
test.each([
  [
    "side by side",
    propose(
      base,
      ["灰度先放 20 人，", ""],
      ["观察两小时，", "灰度先放 50 人，"],
      [base.indexOf("再放"), "再"],
    ),
    base.replace("20 人，观察两小时，", "50 人，再"),
  ],
  [
    "in rows that are all alike",
    propose(row + row, [2, "A"], [6, "B"], [12, "C"], [16, "D"]),
    "| A? | B? |\n| C? | D? |\n",
  ],
])("passages %s are accepted one by one, in any order", (_, revision, expected) => {
  const ids = revision.hunks.map(({ id }) => id);
  for (const order of [ids, ids.toReversed(), [...ids.slice(1), "0"]]) {
    const body = order.reduce((text, id) => {
      const { body, accepted } = acceptHunks(text, revision, [id]);
      expect(accepted).toEqual([id]);
      return body;
    }, revision.baseBody);
    expect(body).toBe(expected);
    expect(acceptHunks(body, revision, ids).accepted).toEqual([]);
  }
});
