import { expect, test } from "vitest";
import {
  encodeTypedMentions,
  extractMentionIds,
  formatMentionToken,
  type Mention,
  parseMentionTokens,
  resolveMentionDisplayLabel,
  rewritePlainMentionsToTokens,
} from "./tokens";

const user = (label: string, id = "u1"): Mention => ({ kind: "user", id, label });
const agent = (label: string, id = "a_1"): Mention => ({ kind: "agent", id, label });

test.each([
  ["@[Ann](user:u1)", [{ ...user("Ann"), start: 0, end: 15 }]],
  ["hi @[a [b](agent:a_1)", [{ ...agent("a [b"), start: 3, end: 21 }]],
  ["@[Ann](user:u_1) @[Ann](user:u-1) @[Bot](agent:a-1) @ [Ann](user:u1) @[](user:u1)", []],
])("%j names %o", (body, tokens) => {
  expect(parseMentionTokens(body)).toEqual(tokens);
});

test("a name is written without what would end it, and never empty", () => {
  const written = [user("[Ann]"), user(" [] "), agent(""), agent("$& Co")].map(formatMentionToken);
  expect(written).toEqual([
    "@[Ann](user:u1)",
    "@[成员](user:u1)",
    "@[数字员工](agent:a_1)",
    "@[$& Co](agent:a_1)",
  ]);
});

test("each who is named counts once", () => {
  const body = "@[Ann](user:u1) @[Bot](agent:a_1) @[Bo](user:u2) @[Ann Lee](user:u1)";
  expect(extractMentionIds(body, "user")).toEqual(["u1", "u2"]);
  expect(extractMentionIds(body, "agent")).toEqual(["a_1"]);
});

test.each([
  [user("Ann"), [user(" Ann Lee ")], "Ann Lee"],
  [user("Ann"), [agent("Bot", "u1"), user(" ")], "Ann"],
  [user("u1"), [], "成员"],
  [agent(" "), [], "数字员工"],
])("%o is shown under its present name", (mention, known, label) => {
  expect(resolveMentionDisplayLabel(mention, known)).toBe(label);
});

test.each([
  ["hi @ Ann and @Ann", [user("Ann")], "hi @[Ann](user:u1) and @Ann"],
  ["@$& there", [user("$&")], "@[$&](user:u1) there"],
  ["@[Bo](user:u2) @Ann", [user("Ann")], "@[Bo](user:u2) @Ann"],
  ["@Ann", [user("")], "@Ann"],
])("in the older text %j those who are meant get tokens", (body, meant, rewritten) => {
  expect(rewritePlainMentionsToTokens(body, meant)).toBe(rewritten);
});

test.each([
  ["@Ann Lee, hi", "@[Ann Lee](user:u2), hi"],
  ["@Ann hi @Annie @Ann_", "@[Ann](user:u1) hi @Annie @Ann_"],
  ["请@陈默看一下", "请@[陈默](user:u3)看一下"],
  ["@陈默、＠Ann请看（@ 陈默）", "@[陈默](user:u3)、@[Ann](user:u1)请看（@[陈默](user:u3)）"],
  ["@陈默 助理请看", "@[陈默 助理](agent:a_2)请看"],
  ["ann@Ann foo.@陈默", "ann@Ann foo.@陈默"],
  ["@C++ ($1\\)", "@[C++ ($1\\)](agent:a_1)"],
  ["`@Ann` [@Ann](/a) https://a.b/@Ann", "`@Ann` [@Ann](/a) https://a.b/@Ann"],
  ["```\n@Ann\n``` @Ann", "```\n@Ann\n``` @[Ann](user:u1)"],
  ["@[Ann](user:u9)", "@[Ann](user:u9)"],
  ["@陈默然 @陈默", "@陈默然 @[陈默](user:u3)"],
])("the typed names in %j become mentions", (typed, body) => {
  const people = [user("Ann"), user("Ann Lee", "u2"), user("陈默", "u3"), user(" ")];
  const agents = [agent("C++ ($1\\)"), agent("陈默 助理", "a_2")];
  const namesakes = [user("陈默然", "u4"), user("陈默然", "u5")];
  expect(encodeTypedMentions(typed, [...people, ...agents, ...namesakes])).toBe(body);
});
