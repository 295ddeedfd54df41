import { expect, test } from "vitest";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { type KeyedItem, layOutMessage } from "./messageItems";
import { normalizeAgentMessage } from "./normalizeAgentMessage";

type Part = UiMessage["parts"][number];

const text = (written: string): Part => ({ type: "text", text: written });
const thought = (written: string): Part => ({ type: "reasoning", text: written });
const fence = (name: string, payload: object) =>
  `\`\`\`${name}\n${JSON.stringify(payload)}\n\`\`\``;

function call(toolCallId: string, toolName = "search", more = {}): Part {
  const part = { type: "dynamic-tool", toolCallId, toolName, input: {}, output: {} } as const;
  return { ...part, state: "output-available", ...more };
}

function card(cardType: string, uniqueKey: string, payload: object): Part {
  const data = { cardType, uniqueKey, payload };
  return { type: "data-zavik-structured-card", id: uniqueKey, data };
}

function itemsOf(parts: Part[], { isStreaming = false, streamStatus = "done" } = {}) {
  const message: UiMessage = { id: "m", role: "assistant", parts, metadata: { streamStatus } };
  return layOutMessage(normalizeAgentMessage(message, isStreaming), isStreaming);
}

/** Each item in a word: a text as it is read, a card by its kind and title, a group by its calls. */
function outline(items: KeyedItem[]) {
  return items.map((item) => {
    if (item.kind === "markdown") return item.content;
    if (item.kind === "reasoning") return `(${item.text})`;
    if (item.kind === "tool-group") return item.tools.map(({ toolCallId }) => toolCallId).join();
    if (item.kind === "image-assets") return item.assets.map(({ mediaUrl }) => mediaUrl).join();
    if (item.kind === "image-generation-pending") return item.aspectRatio;
    const { kind, payload } = item.card;
    return `${kind} ${"title" in payload ? payload.title : ""}`.trim();
  });
}

const kickOff = { title: "Kick-off", eventUrl: "/events/kick-off" };
const newer = card("zavik-event", "event:/events/kick-off", { title: "Moved" });

test("runs of thoughts and calls are one item each, whatever stands between them unseen", () => {
  const file: Part = { type: "file", url: "/a", mediaType: "image/png" };
  const parts = [thought("a"), file, thought("b"), text("Hi"), call("1"), newer, call("2")];
  expect(outline(itemsOf(parts))).toEqual(["(a\n\nb)", "Hi", "event-card Moved", "1,2"]);
});

test.each<[string, Part[], string[]]>([
  [
    "in the place of its fence, also when a tool call follows",
    [text(`A\n\n${fence("zavik-event", kickOff)}\n\nB`), newer, call("1"), text("C")],
    ["A", "event-card Moved", "B", "1", "C"],
  ],
  [
    "once, however often its fence is repeated",
    [text(fence("ZAVIK-EVENT", kickOff)), call("1"), text(`B ${fence("zavik-event", kickOff)}`)],
    ["event-card Kick-off", "1", "B"],
  ],
  [
    "after the last text without a fence",
    [text("A"), newer, call("1"), text("B")],
    ["A", "1", "B", "event-card Moved"],
  ],
  ["alone", [newer], ["event-card Moved"]],
  [
    "not at all when its content is not a card's",
    [text("A"), card("zavik-document-revision", "r", {})],
    ["A"],
  ],
])("a card stands %s", (_where, parts, expected) => {
  expect(outline(itemsOf(parts))).toEqual(expected);
});

test("a card keeps its key while the answer goes on", () => {
  const keyOfCard = (parts: Part[]) => itemsOf(parts).find(({ kind }) => kind === "card")?.key;
  const key = keyOfCard([text("A"), newer]);
  const fenced = text(`B ${fence("zavik-event", kickOff)}`);
  expect(keyOfCard([text("A"), newer, call("1"), text("B")])).toBe(key);
  expect(keyOfCard([text("A"), newer, call("1"), fenced])).toBe(key);
});

test.each([
  "```zavik-event\n{not json\n```",
  "```zavik-event json\n{}\n```",
  fence("zavik-project-approval", { requestId: "1", proposedName: "AB", proposedSlug: "a" }),
  `~~~~text\n${fence("zavik-timeline-event-recorded", kickOff)}\n~~~~`,
  `> ${fence("zavik-timeline-event-recorded", kickOff).replaceAll("\n", "\n> ")}`,
  `> Hi, ${fence("zavik-timeline-event-recorded", kickOff).replaceAll("\n", " ")}`,
  `It says \`\` ${fence("zavik-timeline-event-recorded", kickOff).replaceAll("\n", " ")} \`\`.`,
])("a fence that holds no card, or is only quoted, stays code: %s", (code) => {
  const answer = `A\n${code}\nB`;
  const parts = [text(`${answer}\n${fence("zavik-event", kickOff)}`)];
  expect(outline(itemsOf(parts))).toEqual([answer, "event-card Kick-off"]);
});

test("a card may hold code", () => {
  const proposal = { title: "Steps", body: "First:\n\n```bash\nnpm test\n```\n\nThen tell all." };
  const parts = [text(`A ${fence("zavik-timeline-event-proposal", proposal)} B`)];
  expect(outline(itemsOf(parts))).toEqual(["A", "timeline-event-proposal Steps", "B"]);
});

test("lists are known by what they list", () => {
  const items = [
    { id: "e1", label: "", href: "/x" },
    { label: "", href: "/y" },
  ];
  const [list] = itemsOf([text(fence("zavik-resource-list", { kind: "events", items }))]);
  expect(list?.key).toBe("card list:events:375enc");
});

const MEMORY = "<zavik-private-memory>likes tea</zavik-private-memory>";

test.each([
  [`${MEMORY}Answer`, "done", "Answer"],
  ["A <zavik-private-memory>likes", "done", "A <zavik-private-memory>likes"],
  ["A <zavik-private-memory>likes", "stopped", "A"],
  ["A <Zavik-priv", "error", "A"],
  [`A ${MEMORY} if a < b`, "streaming", "A  if a < b"],
])("of %j in an answer that is %s shows %j", (written, streamStatus, shown) => {
  expect(outline(itemsOf([text(written)], { streamStatus }))).toEqual([shown]);
});

test("pictures stand after the call that made them, and not in the text again", () => {
  const paint = call("1", "conn_a1b2c3d4e5__generate_image", { input: { aspectRatio: "4:5" } });
  const asset = card("zavik-image-asset", "i", { assets: [{ id: "a 1" }, { id: "a 1" }, {}] });
  const written = text("Here: ![](https://x.example/api/images/a%201/file?x=1) ![](/other.png)");
  expect(outline(itemsOf([paint, written, call("2"), asset]))).toEqual([
    "1",
    "/api/images/a%201/file",
    "Here:  ![](/other.png)",
    "2",
  ]);
  expect(outline(itemsOf([paint], { isStreaming: true }))).toEqual(["1", "4 / 5"]);
  expect(outline(itemsOf([paint]))).toEqual(["1"]);
});

test("the result of a Cursor agent takes the place of what was said on the way to it", () => {
  const report = "Implemented the feature and opened a pull request.";
  const step = (seq: number, label: string) =>
    card("zavik-cursor-cloud-timeline", `s${seq}`, { seq, status: "finished", label });
  const result = (agentId: string) =>
    card("zavik-cursor-cloud-result", "r", {
      status: "finished",
      agentId,
      runId: "",
      text: report,
    });
  const status = card("zavik-cursor-cloud-status", "s", { status: "running", label: "" });
  const steps = [status, step(3, "Build"), step(1, "Plan"), step(2, "Plan")];

  expect(outline(itemsOf([text("Done"), ...steps]))).toEqual([
    "Done",
    "cursor-cloud-status",
    "cursor-cloud-timeline",
  ]);
  const items = itemsOf([text("Done"), ...steps, result("a1")]);
  expect(outline(items)).toEqual(["cursor-cloud-timeline", report, "cursor-cloud-result"]);
  expect(items[0]).toMatchObject({
    card: { payload: { steps: [{ label: "Plan" }, { label: "Build" }] } },
  });
  // A result that leads nowhere has no card, and a long answer keeps its own words.
  const long = "I handed the work over and will report here.";
  expect(outline(itemsOf([text(long), result("")]))).toEqual([long]);
});

test.each([
  ["a card", `\`\`\`zavik-event${" ".repeat(100_000)}`],
  ["pictures", "![](".repeat(50_000)],
])("looks in time for the end of %s that has none", (_, endless) => {
  const image = card("zavik-image-asset", "i", { assets: [{ id: "a" }] });
  const start = process.cpuUsage();
  expect(outline(itemsOf([text(endless), image]))).toEqual([endless.trim(), "/api/images/a/file"]);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500);
});
