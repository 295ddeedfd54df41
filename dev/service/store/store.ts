import { sampleAgents } from "../sample/agents";
import { sampleChat } from "../sample/chat";
import { sampleDocuments } from "../sample/documents";
import { sampleEvents } from "../sample/events";
import { sampleFiles } from "../sample/files";
import { sampleInbox } from "../sample/inbox";
import { samplePeople } from "../sample/people";
import { samplePlugins } from "../sample/plugins";
import { sampleProjects } from "../sample/projects";
import type { Agent, AgentRun, BindingProposal, Embed, Schedule } from "./agents";
import type {
  ChatSession,
  McpConnectionDraft,
  Message,
  OutboundMessage,
  ProjectRequest,
} from "./chat";
import type { Approval, Host, Pairing } from "./computers";
import type { Document, Folder, StoredFile } from "./documents";
import type { Comment, EventType, Project, ReadMark, Relation, TimelineEvent } from "./events";
import type { Notification } from "./inbox";
import type { Membership, Organization, SignInSession, User } from "./people";
import type {
  ConnectionPreset,
  ConnectorCredential,
  DirectorySkill,
  McpConnection,
  ModelEndpoint,
  Skill,
  SkillPack,
} from "./plugins";
import type { Recording } from "./recordings";

export type Table<Row> = Map<string, Row>;

function table<Row>(): Table<Row> {
  return new Map();
}

/** Every record is kept once, under its id in the table of its name. */
export const store = {
  organization: table<Organization>(),
  user: table<User>(),
  membership: table<Membership>(),
  signInSession: table<SignInSession>(),
  project: table<Project>(),
  eventType: table<EventType>(),
  event: table<TimelineEvent>(),
  relation: table<Relation>(),
  readMark: table<ReadMark>(),
  comment: table<Comment>(),
  folder: table<Folder>(),
  document: table<Document>(),
  file: table<StoredFile>(),
  chatSession: table<ChatSession>(),
  message: table<Message>(),
  mcpConnectionDraft: table<McpConnectionDraft>(),
  outboundMessage: table<OutboundMessage>(),
  projectRequest: table<ProjectRequest>(),
  agent: table<Agent>(),
  schedule: table<Schedule>(),
  agentRun: table<AgentRun>(),
  bindingProposal: table<BindingProposal>(),
  embed: table<Embed>(),
  modelEndpoint: table<ModelEndpoint>(),
  mcpConnection: table<McpConnection>(),
  connectionPreset: table<ConnectionPreset>(),
  skill: table<Skill>(),
  skillPack: table<SkillPack>(),
  directorySkill: table<DirectorySkill>(),
  connectorCredential: table<ConnectorCredential>(),
  host: table<Host>(),
  pairing: table<Pairing>(),
  approval: table<Approval>(),
  notification: table<Notification>(),
  recording: table<Recording>(),
};

export type Store = typeof store;
export type Rows = {
  [Name in keyof Store]?: Store[Name] extends Table<infer Row> ? Row[] : never;
};

const samples: ((now: number) => Rows)[] = [
  samplePeople,
  sampleProjects,
  sampleEvents,
  sampleDocuments,
  sampleAgents,
  samplePlugins,
  sampleChat,
  sampleInbox,
  sampleFiles,
];

/** Brings back the sample data, whose times count back from `now`. Sign-ins stay. */
export function fillStore(now = Date.now()): void {
  for (const [name, rows] of Object.entries(store)) {
    if (name !== "signInSession") rows.clear();
  }
  for (const sample of samples) {
    for (const [name, rows] of Object.entries(sample(now))) {
      const target = store[name as keyof Store] as Table<{ id: string }>;
      for (const row of rows) target.set(row.id, row);
    }
  }
}

export function select<Row>(rows: Table<Row>, fits: (row: Row) => boolean): Row[] {
  return [...rows.values()].filter(fits);
}

/** Letters and digits only, since ids travel in mentions, image addresses and links. */
export function newId(prefix: string): string {
  return prefix + Math.random().toString(36).slice(2, 9);
}

let latest = 0;

/** The time of a change. No two are alike, so that a time can stand for a version. */
export function timeOfChange(): string {
  latest = Math.max(Date.now(), latest + 1);
  return new Date(latest).toISOString();
}
