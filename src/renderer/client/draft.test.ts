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
  return { shown: `${print(draft.get().copy)}${draft.isChanged() ? " *" : ""}`, sent };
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

test("what others have changed meanwhile stays, down to the single entry of a list", async () => {
  const loaded = {
    description: "看竞品",
    prompt: "只引用公开来源",
    connections: ["github", "notion"],
    tools: { github: ["read", "write"] } as Record<string, string[]> | null,
  };
  const draft = createDraft(loaded);
  draft.change({ connections: ["notion", "github"], tools: { github: ["write", "read"] } });
  expect(draft.isChanged()).toBe(false);
  draft.change(({ connections, tools }) => ({
    description: "看三家竞品",
    connections: [...connections, "sentry"],
    tools: { ...tools, sentry: ["list"] },
  }));
  const now = { ...loaded, prompt: "附上出处", connections: ["github", "feed"], tools: null };
  const together = {
    description: "看三家竞品",
    prompt: "附上出处",
    connections: ["github", "sentry", "feed"],
    tools: { sentry: ["list"] },
  };
  expect(await draft.save(async (mine) => mine(now))).toEqual(together);
  expect(draft.get()).toEqual({ saved: together, copy: together });
});
