import { expect, test } from "vitest";
import { createDraft } from "./draft";

interface Page {
  title: string;
  body: string;
  version: number;
}

const page = (title: string, body: string, version = 1): Page => ({ title, body, version });

/** Each step ends before the next begins; "saves" only begins. */
type Step = { type: Partial<Page> } | { reload: Page } | "saves" | { saved: Page } | "refused";

/** Plays the steps upon a page, and tells what then stands in the fields and whether it is saved. */
async function play(steps: Step[]) {
  const draft = createDraft(page("周会", "a"));
  const sent: string[] = [];
  const ends: { resolve(page: Page): void; reject(error: Error): void }[] = [];
  const print = ({ title, body, version }: Page) => `${title} ${body} v${version}`;
  for (const step of steps) {
    if (step === "saves") {
      const send = (_mine: unknown, copy: Page) => {
        sent.push(print(copy));
        return new Promise<Page>((resolve, reject) => ends.push({ resolve, reject }));
      };
      draft.save(send).catch(() => {});
    } else if (step === "refused") ends.shift()?.reject(new Error("no"));
    else if ("type" in step) draft.change(step.type);
    else if ("reload" in step) draft.take(step.reload);
    else ends.shift()?.resolve(step.saved);
    await new Promise((resolve) => setTimeout(resolve));
  }
  const { base, typed } = draft.get();
  return { shown: `${print({ ...base, ...typed })}${draft.isChanged() ? " *" : ""}`, sent };
}

test.each<[string, Step[], string, string[]]>([
  ["typed text is unsaved", [{ type: { body: "b" } }], "周会 b v1 *", []],
  [
    "changed back by hand is unchanged, and not sent",
    [{ type: { body: "b" } }, { type: { body: "a" } }, "saves"],
    "周会 a v1",
    [],
  ],
  ["a reload replaces an untouched copy", [{ reload: page("周会", "c", 2) }], "周会 c v2", []],
  [
    "and of a touched one all but what was typed",
    [{ type: { title: "例会" } }, { reload: page("周会", "c", 2) }, "saves"],
    "例会 c v2 *",
    ["例会 c v2"],
  ],
  [
    "what is typed and taken back while a reload comes is not sent",
    [{ type: { body: "ab" } }, { reload: page("周会", "c", 2) }, { type: { body: "a" } }, "saves"],
    "周会 a v2",
    [],
  ],
  [
    "a save brings the version for the next",
    [
      { type: { body: "b" } },
      "saves",
      { saved: page("周会", "b", 2) },
      { type: { body: "c" } },
      "saves",
    ],
    "周会 c v2 *",
    ["周会 b v1", "周会 c v2"],
  ],
  [
    "what is typed while a save runs stays and is unsaved",
    [{ type: { body: "b" } }, "saves", { type: { body: "bc" } }, { saved: page("周会", "b ", 2) }],
    "周会 bc v2 *",
    ["周会 b v1"],
  ],
  [
    "what is typed meanwhile and saved already is not",
    [
      { type: { title: "例会" } },
      "saves",
      { type: { body: "b" } },
      { saved: page("例会", "b", 2) },
    ],
    "例会 b v2",
    ["例会 a v1"],
  ],
  [
    "saves side by side run one after another",
    [
      { type: { body: "b" } },
      "saves",
      { type: { body: "bc" } },
      "saves",
      "saves",
      { saved: page("周会", "b", 2) },
      { saved: page("周会", "bc", 3) },
    ],
    "周会 bc v3",
    ["周会 b v1", "周会 bc v2"],
  ],
  [
    "a refused save keeps the text for another try",
    [{ type: { body: "b" } }, "saves", "refused", "saves"],
    "周会 b v1 *",
    ["周会 b v1", "周会 b v1"],
  ],
])("%s", async (_case, steps, shown, sent) => {
  expect(await play(steps)).toEqual({ shown, sent });
});

interface Agent {
  prompt: string;
  suggestions: { label: string }[];
  connections: string[];
  tools: Record<string, string[]> | null;
  cloud: { model: string; repositories: { label: string }[] } | null;
}

const rows = (...labels: string[]) => labels.map((label) => ({ label }));
const long = Array.from({ length: 70_000 }, (_, line) => line).join("\n");

test.each<[string, Partial<Agent>, Partial<Agent>, Partial<Agent>, Partial<Agent>]>([
  ["a text that others have changed", { prompt: "a" }, {}, { prompt: "c" }, { prompt: "c" }],
  ["one that both have", { prompt: "a" }, { prompt: "ab" }, { prompt: "c" }, { prompt: "ab" }],
  [
    "paragraphs of one text",
    { prompt: "a\n\nb\n\nc\n" },
    { prompt: "a1\n\na2\n\nb\n\nc\n" },
    { prompt: "a\n\nb\n\nc\n\nd\n" },
    { prompt: "a1\n\na2\n\nb\n\nc\n\nd\n" },
  ],
  [
    "a passage that the other has changed, too",
    { prompt: "a\n\nb\n\nc" },
    { prompt: "a\n\nb1\n\nc1" },
    { prompt: "a\n\nb\n\nc2\n\nd" },
    { prompt: "a\n\nb1\n\nc1" },
  ],
  [
    "several places of one text, by turns",
    { prompt: "a\n\nb\n\nc\n\nd\n" },
    { prompt: "a\n\nb1\n\nc\n\nd1\n\ne1\n" },
    { prompt: "a2\n\nb\n\nb2\n\nc\n\nd\n\ne2\n" },
    { prompt: "a2\n\nb1\n\nb2\n\nc\n\nd1\n\ne2\n\ne1\n" },
  ],
  [
    "the lines above and below one's own",
    { prompt: "a\nb\nc" },
    { prompt: "a\nb1\nc" },
    { prompt: "a2\nb\nc2\nd2" },
    { prompt: "a2\nb1\nc2\nd2" },
  ],
  [
    "neighbouring lines, of which both have changed one",
    { prompt: "a\nb\nc" },
    { prompt: "a1\nb1\nc" },
    { prompt: "a\nb2\nc2" },
    { prompt: "a1\nb1\nc2" },
  ],
  [
    "paragraphs that both have added at the end",
    { prompt: "a\n\nb" },
    { prompt: "a\n\nb1\n\nc" },
    { prompt: "a\n\nb\n\nd" },
    { prompt: "a\n\nb1\n\nc\n\nd" },
  ],
  [
    "the ends of a text of any length",
    { prompt: long },
    { prompt: `mine\n${long}` },
    { prompt: `${long}\ntheirs` },
    { prompt: `mine\n${long}\ntheirs` },
  ],
  [
    "suggestions that each has added or taken away",
    { suggestions: rows("周报", "待办") },
    { suggestions: rows("周报", "待办", "") },
    { suggestions: rows("待办", "竞品") },
    { suggestions: rows("待办", "竞品", "") },
  ],
  [
    "a suggestion that both have reworded",
    { suggestions: rows("周报") },
    { suggestions: rows("写周报") },
    { suggestions: rows("本周周报") },
    { suggestions: rows("写周报") },
  ],
  [
    "names that one has given and the other has taken",
    { connections: ["github", "notion"] },
    { connections: ["sentry", "notion", "github"] },
    { connections: ["github", "feed"] },
    { connections: ["github", "feed", "sentry"] },
  ],
  [
    "another order of names, which is no change",
    { connections: ["github", "notion"] },
    { connections: ["notion", "github"] },
    { connections: ["github"] },
    { connections: ["github"] },
  ],
  [
    "the tools of several connections",
    { tools: { github: ["read"], notion: ["read"] } },
    { tools: { github: ["read", "write"], notion: ["read"] } },
    { tools: { github: ["read"], sentry: ["list"] } },
    { tools: { github: ["read", "write"], sentry: ["list"] } },
  ],
  [
    "different settings of one program",
    { cloud: { model: "a", repositories: rows("app") } },
    { cloud: { model: "b", repositories: rows("app") } },
    { cloud: { model: "a", repositories: rows("app", "site") } },
    { cloud: { model: "b", repositories: rows("app", "site") } },
  ],
  [
    "the first lists of tools",
    { tools: null },
    { tools: { github: ["read"] } },
    { tools: { notion: ["read"] } },
    { tools: { github: ["read"], notion: ["read"] } },
  ],
])("%s", async (_case, loaded, typed, now, together) => {
  const agent = { prompt: "", suggestions: [], connections: [], tools: null, cloud: null };
  const draft = createDraft<Agent>({ ...agent, ...loaded });
  draft.change(typed);
  draft.take({ ...agent, ...loaded, ...now });
  await draft.save(async (mine) => mine({ ...agent, ...loaded, ...now }));
  expect(draft.get().record).toEqual({ ...agent, ...together });
  expect(draft.isChanged()).toBe(false);
});

test("what a save has brought along is not typed, though it was chosen while the save ran", async () => {
  const draft = createDraft<Pick<Agent, "connections" | "tools">>({ connections: [], tools: null });
  draft.change({ connections: ["feed"] });
  await draft.save(async (mine) => {
    draft.change({ tools: { feed: ["search"] } });
    return { ...mine(draft.get().record), tools: { feed: ["search"], github: ["read"] } };
  });
  expect(draft.isChanged()).toBe(false);
});

test("what a save has stored although its answer was lost counts as no change of others", async () => {
  const draft = createDraft({ text: "a\n\nb" });
  let stored = { text: "a\n\nb\n\nd" };
  draft.change({ text: "a\n\nb\n\nc" });
  const lost = draft.save(async (mine) => {
    stored = mine(stored);
    throw new Error("No answer");
  });
  await expect(lost).rejects.toThrow("No answer");
  draft.change({ text: "a\n\nb\n\nc, and more" });
  // The next one has not even arrived.
  const unsent = draft.save(async (mine) => {
    mine(stored);
    throw new Error("No connection");
  });
  await expect(unsent).rejects.toThrow("No connection");
  draft.change({ text: "a\n\nb\n\nc, and still more" });
  await draft.save(async (mine) => mine(stored));
  expect(draft.get().record.text).toBe("a\n\nb\n\nd\n\nc, and still more");
});
