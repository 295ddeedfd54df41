import { createNotice } from "@/renderer/kit/notice";
import { deleteDocument } from "../documents/webDocuments";
import { api, web } from "../requests";
import { servicePath, withQuery } from "../servicePaths";
import {
  flagIfSaid,
  isTrue,
  listReader,
  numberOrNull,
  recordOrNull,
  replyRecord,
  stringArray,
  strOrNull,
  textOf,
} from "../serviceRecords";
import { inMemberOrder } from "../session/memberScope";

/** How many documents an agent remembers, unless the service says otherwise. */
const AGENT_DOCUMENT_BINDING_MAX = 20;

const readBindings = listReader({
  documentId: textOf,
  title: strOrNull,
  slug: strOrNull,
  /** Missing when nobody has said. */
  isPublished: flagIfSaid,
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

export async function listAgentDocuments(agentId: string): Promise<AgentDocuments> {
  const reply = replyRecord(await api.get(bindingsPath(agentId)));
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
  return inMemberOrder(bindingsPath(agentId), write).finally(changes.raise);
}

/** Answers the list as it is afterwards. Nothing is sent when `change` leaves it as it was. */
function changeAgentDocuments(
  agentId: string,
  change: (documents: AgentDocuments) => AgentDocumentBinding[],
) {
  return inTurn(agentId, async () => {
    const documents = await listAgentDocuments(agentId);
    const bindings = change(documents);
    if (bindings === documents.bindings) return documents;
    const body = { documentIds: bindings.map(({ documentId }) => documentId) };
    await api.put(bindingsPath(agentId), body);
    return { ...documents, bindings };
  });
}

/** Has an agent remember one document more. A full list stays as it is. */
export function bindAgentDocument(
  agentId: string,
  document: { id: string; title: string; slug: string },
) {
  const { id: documentId, title, slug } = document;
  const add = ({ bindings, maxBindings }: AgentDocuments) => {
    const isBound = bindings.some((binding) => binding.documentId === documentId);
    if (isBound || bindings.length >= maxBindings) return bindings;
    return [...bindings, { documentId, title, slug, isPublished: undefined }];
  };
  return changeAgentDocuments(agentId, add);
}

export function unbindAgentDocument(agentId: string, documentId: string) {
  const remove = ({ bindings }: AgentDocuments) => {
    const others = bindings.filter((binding) => binding.documentId !== documentId);
    return others.length < bindings.length ? others : bindings;
  };
  return changeAgentDocuments(agentId, remove);
}

const proposalsPath = (agentId: string) =>
  servicePath`/v1/agents/${agentId}/document-binding-requests`;

/** The documents that somebody wants an agent to remember, until an administrator has decided. */
export async function listDocumentProposals(agentId: string) {
  const path = withQuery(proposalsPath(agentId), { status: "PENDING" });
  return readProposals(replyRecord(await api.get(path)).requests);
}

export function reviewDocumentProposal(
  agentId: string,
  review: { requestId: string; action: "approve" | "reject" },
) {
  return inTurn(agentId, () => api.post(proposalsPath(agentId), review));
}

export async function listAuthoredDrafts(agentId: string) {
  const path = servicePath`/api/agents/${agentId}/authored-drafts`;
  return readDrafts(replyRecord(await web.get(path)).drafts);
}

/** A document that belongs to an agent is deleted through the web application. */
export function deleteAuthoredDraft(agentId: string, documentId: string) {
  return inTurn(agentId, () => deleteDocument(documentId));
}

const directoryPath = (agentId: string) =>
  servicePath`/api/agents/${agentId}/skill-packs/directory`;

export async function listDirectorySkills(agentId: string) {
  const reply = await web.get(directoryPath(agentId));
  return readDirectorySkills(replyRecord(reply).skills);
}

/** Binds the documents of a skill, or lets them go; `documentIds` are those that were concerned. */
export function installDirectorySkill(
  agentId: string,
  { entryDocumentId, installed }: { entryDocumentId: string; installed: boolean },
) {
  return inTurn(agentId, async () => {
    const send = installed ? web.post : web.delete;
    const reply = replyRecord(await send(directoryPath(agentId), { entryDocumentId }));
    const { installedDocumentIds, unboundDocumentIds } = recordOrNull(reply.result) ?? {};
    return {
      skills: readDirectorySkills(reply.skills),
      documentIds: stringArray(installed ? installedDocumentIds : unboundDocumentIds),
    };
  });
}
