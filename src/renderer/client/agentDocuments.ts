import { createNotice } from "@/renderer/kit/notice";
import { inOrder } from "@/renderer/kit/queue";
import type { ServiceCredentials } from "./http";
import { fetchApiJson, fetchWebAuthJson, sendJson } from "./requests";
import { servicePath, withQuery } from "./servicePaths";
import {
  isTrue,
  listReader,
  numberOrNull,
  recordOrNull,
  replyRecord,
  stringArray,
  strOrNull,
  textOf,
} from "./serviceRecords";

/** How many documents an agent remembers, unless the service says otherwise. */
const AGENT_DOCUMENT_BINDING_MAX = 20;

const readBindings = listReader({
  documentId: textOf,
  title: strOrNull,
  slug: strOrNull,
  /** Missing when nobody has said. */
  isPublished: (value) => (typeof value === "boolean" ? value : undefined),
});

const readDrafts = listReader({
  documentId: textOf,
  title: textOf,
  slug: textOf,
  updatedAt: textOf,
  isBound: isTrue,
});

const readProposals = listReader({ requestId: textOf, documentId: textOf, title: strOrNull });

const readDirectorySkills = listReader({
  entryDocumentId: textOf,
  name: textOf,
  description: textOf,
  installed: isTrue,
  rootPath: strOrNull,
});

/** A document that an agent always remembers. */
export type AgentDocumentBinding = ReturnType<typeof readBindings>[number];
/** A document that an agent has written and nobody has published. */
export type AgentAuthoredDraft = ReturnType<typeof readDrafts>[number];
/** A skill that is made of documents. */
export type AgentDirectorySkill = ReturnType<typeof readDirectorySkills>[number];

export interface AgentDocuments {
  bindings: AgentDocumentBinding[];
  maxBindings: number;
}

const bindingsPath = (agentId: string) => servicePath`/v1/agents/${agentId}/document-bindings`;

export async function listAgentDocuments(
  apiBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
): Promise<AgentDocuments> {
  const reply = replyRecord(await fetchApiJson(apiBaseUrl, bindingsPath(agentId), credentials));
  return {
    bindings: readBindings(reply.bindings),
    maxBindings: numberOrNull(reply.maxBindings) ?? AGENT_DOCUMENT_BINDING_MAX,
  };
}

const changes = createNotice();

/** Tells of each try to change what an agent remembers, since several lists show it. */
export const subscribeAgentDocuments = changes.subscribe;

/** Everything that changes the documents of an agent waits here for its turn. */
function inTurn<Result>(agentId: string, write: () => Promise<Result>) {
  return inOrder(bindingsPath(agentId), write).finally(changes.raise);
}

/** Answers the list as it is afterwards. Nothing is sent when `change` leaves it as it was. */
function changeAgentDocuments(
  apiBaseUrl: string,
  agentId: string,
  change: (documents: AgentDocuments) => AgentDocumentBinding[],
  credentials: ServiceCredentials,
) {
  return inTurn(agentId, async () => {
    const documents = await listAgentDocuments(apiBaseUrl, agentId, credentials);
    const bindings = change(documents);
    if (bindings === documents.bindings) return documents;
    const body = { documentIds: bindings.map(({ documentId }) => documentId) };
    await sendJson("PUT", apiBaseUrl, bindingsPath(agentId), credentials, body);
    return { ...documents, bindings };
  });
}

/** Has an agent remember one document more. A full list stays as it is. */
export function bindAgentDocument(
  apiBaseUrl: string,
  agentId: string,
  document: { id: string; title: string; slug: string },
  credentials: ServiceCredentials,
) {
  const { id: documentId, title, slug } = document;
  const add = ({ bindings, maxBindings }: AgentDocuments) => {
    const isBound = bindings.some((binding) => binding.documentId === documentId);
    if (isBound || bindings.length >= maxBindings) return bindings;
    return [...bindings, { documentId, title, slug, isPublished: undefined }];
  };
  return changeAgentDocuments(apiBaseUrl, agentId, add, credentials);
}

export function unbindAgentDocument(
  apiBaseUrl: string,
  agentId: string,
  documentId: string,
  credentials: ServiceCredentials,
) {
  const remove = ({ bindings }: AgentDocuments) => {
    const others = bindings.filter((binding) => binding.documentId !== documentId);
    return others.length < bindings.length ? others : bindings;
  };
  return changeAgentDocuments(apiBaseUrl, agentId, remove, credentials);
}

const proposalsPath = (agentId: string) =>
  servicePath`/v1/agents/${agentId}/document-binding-requests`;

/** The documents that somebody wants an agent to remember, until an administrator has decided. */
export async function listDocumentProposals(
  apiBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  const path = withQuery(proposalsPath(agentId), { status: "PENDING" });
  return readProposals(replyRecord(await fetchApiJson(apiBaseUrl, path, credentials)).requests);
}

export function reviewDocumentProposal(
  apiBaseUrl: string,
  agentId: string,
  review: { requestId: string; action: "approve" | "reject" },
  credentials: ServiceCredentials,
) {
  return inTurn(agentId, () =>
    sendJson("POST", apiBaseUrl, proposalsPath(agentId), credentials, review),
  );
}

export async function listAuthoredDrafts(
  webBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/api/agents/${agentId}/authored-drafts`;
  return readDrafts(replyRecord(await fetchWebAuthJson(webBaseUrl, path, credentials)).drafts);
}

/** A document that belongs to an agent is deleted through the web application. */
export function deleteAuthoredDraft(
  webBaseUrl: string,
  agentId: string,
  documentId: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/api/documents/${documentId}`;
  return inTurn(agentId, () => sendJson("DELETE", webBaseUrl, path, credentials));
}

const directoryPath = (agentId: string) =>
  servicePath`/api/agents/${agentId}/skill-packs/directory`;

export async function listDirectorySkills(
  webBaseUrl: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  const reply = await fetchWebAuthJson(webBaseUrl, directoryPath(agentId), credentials);
  return readDirectorySkills(replyRecord(reply).skills);
}

/** Binds the documents of a skill, or lets them go; `documentIds` are those that were concerned. */
export function installDirectorySkill(
  webBaseUrl: string,
  agentId: string,
  { entryDocumentId, installed }: { entryDocumentId: string; installed: boolean },
  credentials: ServiceCredentials,
) {
  return inTurn(agentId, async () => {
    const method = installed ? "POST" : "DELETE";
    const body = { entryDocumentId };
    const reply = replyRecord(
      await sendJson(method, webBaseUrl, directoryPath(agentId), credentials, body),
    );
    const { installedDocumentIds, unboundDocumentIds } = recordOrNull(reply.result) ?? {};
    return {
      skills: readDirectorySkills(reply.skills),
      documentIds: stringArray(installed ? installedDocumentIds : unboundDocumentIds),
    };
  });
}
