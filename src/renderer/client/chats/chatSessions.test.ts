import { expect, test } from "vitest";
import { normalizeSessionFromRow } from "./chatSessions";

const row = { id: "s1", createdAt: "", updatedAt: "" };

test.each([
  [{}, { title: "新对话", agentName: null, remoteControlEnabled: true, preview: undefined }],
  [
    { title: " ", agent: { name: "Ada " } },
    { title: "Ada", agentName: "Ada" },
  ],
  [
    { title: " 周报 ", agent: { name: "Ada" } },
    { title: "周报", executionMode: "zavik_agent" },
  ],
  [
    { boundHost: { displayName: null, status: "offline" } },
    { boundHost: { displayName: "", status: "offline" } },
  ],
  [
    { title: 7, agent: "Ada", boundHost: "studio", _count: 12 },
    { title: "新对话", agentName: null, boundHost: null },
  ],
  [{ remoteControlEnabled: false, _count: { messages: 0 } }, { remoteControlEnabled: false }],
  [{ remoteControlEnabled: null, _count: { messages: 12 } }, { preview: "12 条消息" }],
])("a session with %o", (fields, summary) => {
  expect(normalizeSessionFromRow({ ...row, ...fields })).toMatchObject(summary);
});
