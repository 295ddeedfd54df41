import { expect, test } from "vitest";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { extractDocumentArtifacts } from "./documentArtifacts";

function writes(output: unknown, toolName = "documents_create"): UiMessage["parts"][number] {
  const call = { type: "dynamic-tool", toolCallId: "c", toolName, input: {}, output } as const;
  return { ...call, state: "output-available" };
}

const document = (title: string, id = " d1 ") => ({ document: { id, slug: "handbook", title } });
const json = JSON.stringify({ ...document('The "Handbook"'), summary: "A long one" });

test.each<[string, UiMessage["parts"], string[]]>([
  ["a record", [writes(document("Handbook"))], ["Handbook"]],
  ["JSON", [writes(json)], ['The "Handbook"']],
  ["JSON that breaks off", [writes(json.slice(0, -8))], ['The "Handbook"']],
  [
    "JSON that breaks off in the title",
    [writes('{"document":{"id":"d1","slug":"h","title":"Ha')],
    [],
  ],
  ["a proposal", [writes({ ...document("A"), mode: "revision_proposed" })], []],
  ["a proposal that breaks off", [writes(`{"mode":"revision_proposed",${json.slice(1, -8)}`)], []],
  ["a connection's tool", [writes(document("A"), "conn_a1b2c3d4e5__documents_update")], ["A"]],
  ["another tool", [writes(document("A"), "documents_read")], []],
  [
    "two changes of one document",
    [writes(document("Old")), writes(document("Other", "d2")), writes(document("New"))],
    ["New", "Other"],
  ],
])("finds the documents in %s", (_form, parts, titles) => {
  expect(extractDocumentArtifacts(parts).map(({ title }) => title)).toEqual(titles);
});
