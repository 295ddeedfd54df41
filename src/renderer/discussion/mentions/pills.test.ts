import { expect, test } from "vitest";
import {
  applyComposerDisplayChange,
  insertComposerMention,
  placeWhenStored,
  projectComposerPills,
  rebuildComposerValue,
  replaceStretch,
  resolveComposerQuery,
  snapCursorOutOfPill,
  stretchToDelete,
} from "./pills";

const ANN = "@[Ann](user:u1)";
const PILL = "\u2006\u3000Ann\u2006";
const ann = { kind: "user", id: "u1", label: "Ann" } as const;
const findAnn = (label: string) => (label === "Ann" ? ann : undefined);

/** The stored value after the field's text has been edited from one to the other. */
function edit(value: string, change: (display: string) => string) {
  const shown = projectComposerPills(value);
  return rebuildComposerValue(applyComposerDisplayChange(shown, change(shown.display), findAnn));
}

test("a mention is shown as a pill, parted from the word before", () => {
  const { display, pills } = projectComposerPills(`hi${ANN}!`);
  expect(display).toBe(`hi ${PILL}!`);
  expect(pills).toEqual([{ ...ann, start: 3, end: 9 }]);
});

test.each([
  ["after it", (text: string) => `${text}!`, `hi ${ANN} ok!`],
  ["right before it", (text: string) => text.replace(PILL, `x${PILL}`), `hi x${ANN} ok`],
  ["inside it", (text: string) => text.replace("Ann", "Anna"), `hi \u2006\u3000Anna\u2006 ok`],
  ["around it", () => "hi", "hi"],
  ["that bring it back", (text: string) => text + PILL, `hi ${ANN} ok${ANN}`],
])("a pill survives edits %s or becomes plain text", (_where, change, value) => {
  expect(edit(`hi ${ANN} ok`, change)).toBe(value);
});

test.each([
  ["Hello @an", 6, `Hello ${ANN} `, 13],
  ["(@an", 1, `( ${ANN} `, 9],
])("a mention takes the place of %j", (typed, start, value, cursor) => {
  const { text, end } = insertComposerMention(
    projectComposerPills(typed),
    start,
    typed.length,
    ann,
  );
  expect([rebuildComposerValue(text), placeWhenStored(text, end)]).toEqual([value, cursor]);
});

test("the caret stays where it is when a pill is parted from the new word before it", () => {
  const typed = applyComposerDisplayChange(projectComposerPills(ANN), `n${PILL}`, findAnn);
  expect(placeWhenStored(typed, 1)).toBe(1);
  expect(placeWhenStored(typed, 7)).toBe(8);
});

test.each([
  ["Backspace", 9, 9, [3, 9]],
  ["Backspace", 3, 3, null],
  ["Backspace", 10, 10, null],
  ["Delete", 3, 3, [3, 9]],
  ["Delete", 9, 9, null],
  ["Delete", 1, 5, [1, 9]],
  ["Backspace", 0, 2, null],
] as const)("%s at %i to %i takes pills whole", (key, start, end, stretch) => {
  const text = projectComposerPills(`hi ${ANN} ok`);
  const found = stretchToDelete(text, start, end, key);
  expect(found && [found.start, found.end]).toEqual(stretch);
  if (!found) return;
  expect(rebuildComposerValue(replaceStretch(text, found.start, found.end, ""))).not.toContain(
    "Ann",
  );
});

test("the caret goes to the nearer edge of a pill, and steps over one", () => {
  const text = projectComposerPills(`hi ${ANN}`);
  const places = [3, 4, 6, 7, 8, 9].map((place) => snapCursorOutOfPill(text, place));
  expect(places).toEqual([3, 3, 3, 9, 9, 9]);
  expect([snapCursorOutOfPill(text, 4, 3), snapCursorOutOfPill(text, 8, 9)]).toEqual([9, 3]);
});

test.each([
  ["mail a@b", null],
  ["(@an", "mention:an"],
  ["x\n@an", "mention:an"],
  ["x\t@an", null],
  ["x\t/sk", "skill:sk"],
  ["(/sk", null],
  ["@a b", null],
  ["a /x @y", "mention:y"],
  ["@x /y", "skill:y"],
  ["/(@x", "mention:x"],
  ["@", "mention:"],
  [`${ANN}`, null],
])("%j asks for %j", (value, found) => {
  const text = projectComposerPills(value);
  const query = resolveComposerQuery(text, text.display.length);
  expect(query && `${query.mode}:${query.query}`).toBe(found);
});
