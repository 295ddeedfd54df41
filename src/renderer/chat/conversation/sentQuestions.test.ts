import { expect, test } from "vitest";
import { areLatest, hasQuestion, messageOf, withoutQuestion } from "./sentQuestions";

const file = (id: string) => ({ id, fileName: id, mimeType: "text/plain", url: `/${id}` });
const [its, since] = [file("its"), file("since")];

test.each([
  ["run date", "run date", "", [since]],
  ["run date", "run date\n\nThen tell me", "Then tell me", [since]],
  ["run date", "Then tell me\nrun date\nto me ", "Then tell me\nto me ", [since]],
  ["run date", "run date +%Y", "run date +%Y", [its, since]],
  ["run date", "Then tell me", "Then tell me", [its, since]],
  ["", "What is in it?", "What is in it?", [since]],
])(
  "once %j is answered after all, %j leaves %j to be asked",
  (asked, written, text, attachments) => {
    const question = { text: asked, attachments: [its] };
    const left = withoutQuestion(question, { text: written, attachments: [its, since] });
    expect(left).toEqual({ text, attachments });
  },
);

test.each(["run date", ""])("the question %o is known under another id", (text) => {
  const question = { id: "own", text, attachments: [file("its")], earlier: new Set(["earlier"]) };
  const stored = { id: "stored", role: "user" as const, createdAt: "", content: text || "[附件]" };
  expect(hasQuestion([stored], question)).toBe(true);
  const next = { ...stored, id: "next", content: "And then?" };
  expect(hasQuestion([stored, next], question)).toBe(true);
  expect(hasQuestion([{ ...stored, id: "earlier" }], question)).toBe(false);
});

test.each([
  ["once it has arrived", ["first", "second"], true],
  ["when it never has", ["first"], false],
  ["when another was asked elsewhere in its place", ["first", "third"], false],
  ["when another was asked elsewhere since", ["first", "second", "third"], false],
])("a question is the latest of its session %s: %j", (_when, texts, isLatest) => {
  const asked = ["first", "second"].map((text) => messageOf({ id: text, text, attachments: [] }));
  const stored = texts.map((content) => ({
    id: `stored ${content}`,
    role: "user" as const,
    createdAt: "",
    content,
  }));
  expect(areLatest(asked, stored)).toBe(isLatest);
});
