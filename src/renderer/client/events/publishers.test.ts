import { expect, test } from "vitest";
import { resolveBuiltinAgentIconPath } from "../pictures/builtinAgents";
import type { ServiceRecord } from "../serviceRecords";
import {
  type FeedPublisherAvatar,
  publishedByLabelFromUser,
  publisherInitialsFromDisplayLabel,
  resolveFeedPublisherAvatar,
} from "./publishers";

const ann = { name: "Ann", profile: { displayName: "Ann", avatarUrl: "/ann.png" }, image: "/old" };
const scout = { isPrimary: true, agent: { name: "Scout", avatarUrl: " /scout.png " } };
const codexIcon = "/builtin-agent-icons/codex.svg";

test.each<[string, ServiceRecord, Partial<FeedPublisherAvatar>]>([
  [
    "a person",
    { createdBy: ann },
    { avatarUrl: "/ann.png", agentAvatarUrl: null, initials: "AN", humanName: "Ann" },
  ],
  [
    "a person who submits under the same name",
    { createdBy: ann, submittedByLabel: " ann " },
    { avatarUrl: "/ann.png", agentAvatarUrl: null, agentLabel: "" },
  ],
  [
    "a person through an agent",
    { createdBy: ann, submittedByLabel: "Codex" },
    { avatarUrl: "/ann.png", agentAvatarUrl: codexIcon, agentLabel: "Codex", via: true },
  ],
  [
    "a person without a picture through a bound agent",
    {
      createdBy: { ...ann, profile: { displayName: "Ann" } },
      submittedByLabel: "Codex",
      agentEventBindings: [scout],
    },
    { avatarUrl: "/scout.png", humanAvatarUrl: null, agentAvatarUrl: "/scout.png", via: true },
  ],
  [
    "the primary of two agents",
    { agentEventBindings: [{ agent: { name: "Other" } }, scout] },
    { avatarUrl: "/scout.png", initials: "SC", humanName: "", agentLabel: "Scout" },
  ],
  [
    "an agent that submits under another label",
    { submittedByLabel: "Codex", agentEventBindings: [{ agent: { name: "Scout" } }] },
    { avatarUrl: null, agentAvatarUrl: null, initials: "SC", agentLabel: "Codex" },
  ],
  [
    "a tool alone",
    { submittedByLabel: "Codex" },
    { avatarUrl: codexIcon, agentAvatarUrl: codexIcon, initials: "CO", agentLabel: "Codex" },
  ],
  [
    "a ready-made label alone",
    { publishedByLabel: "Tomás Rivera · Cursor · beta" },
    { avatarUrl: null, initials: "TR", humanName: "Tomás Rivera", agentLabel: "Cursor · beta" },
  ],
  ["nobody", {}, { avatarUrl: null, initials: "?", humanName: "", agentLabel: "" }],
])("the publisher is %s", (_who, event, publisher) => {
  const { via = false, ...rest } = resolveFeedPublisherAvatar(event);
  expect({ via, ...rest }).toMatchObject({ via: false, ...publisher });
});

test.each([
  [{ name: "Alex", profile: { displayName: "Alex 2" } }, "Alex"],
  [{ email: "li.wei88@example.com" }, "li.wei"],
  [{ name: "u1", email: "admin42@example.com" }, "新成员"],
])("%o is called %s", (person, label) => {
  expect(publishedByLabelFromUser(person)).toBe(label);
});

test.each([
  ["林悦 · Codex", "林"],
  ["Claude Code", "CC"],
  ["R2 D2", "RD"],
  ["x", "X"],
  ["· Codex", "?"],
])("the initials of %s are %s", (label, initials) => {
  expect(publisherInitialsFromDisplayLabel(label)).toBe(initials);
});

test.each([
  ["Claude Code · 2.1", "claude-code.png"],
  ["OpenAI  Codex CLI", "codex.svg"],
  ["cursor agent (beta)", "cursor.png"],
  ["cursor-vscode", "generic.svg"],
  [" ", "generic.svg"],
])("the icon of %o is %s", (label, icon) => {
  expect(resolveBuiltinAgentIconPath(label)).toBe(`/builtin-agent-icons/${icon}`);
});
