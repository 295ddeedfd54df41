import { createContext, useCallback, useContext, useMemo } from "react";
import { listEventMentionAgents } from "@/renderer/client/events/eventComments";
import { useLoaded } from "@/renderer/client/loading";
import { listOrganizationMembers } from "@/renderer/client/members";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";
import type { Mention } from "./tokens";

/** Somebody who can be mentioned. */
export interface MentionCandidate extends Mention {
  email?: string | null;
  avatarUrl: string | null;
}

export interface CandidateLists {
  members: MentionCandidate[];
  agents: MentionCandidate[];
  loading: boolean;
  /** Asks again for what could not be had or is no longer fresh. */
  ensureLoaded(): void;
}

const nobody: CandidateLists = { members: [], agents: [], loading: false, ensureLoaded() {} };
export const MentionCandidatesContext = createContext(nobody);

/** Who can be mentioned in the discussion around, and what they look like. */
export const useMentionCandidates = () => useContext(MentionCandidatesContext);

const MEMBERS_FRESH_MS = 5 * 60_000;

type Answer = Promise<MentionCandidate[]>;
const answers = createOwnedStore(() => new Map<string, { answer: Answer; askedAt: number }>());

/** Every discussion asks for the same lists: one answer serves all, unless it was a failure. */
function shared(list: string, freshForMs: number, call: () => Answer): Answer {
  const own = answers.get();
  const known = own.get(list);
  if (known && Date.now() - known.askedAt <= freshForMs) return known.answer;
  const answer = call();
  const entry = { answer, askedAt: Date.now() };
  own.set(list, entry);
  answer.catch(() => own.get(list) === entry && own.delete(list));
  return answer;
}

const fetchMembers = () =>
  shared("members", MEMBERS_FRESH_MS, async () => {
    const members = await listOrganizationMembers();
    return members.map(({ userId, ...member }) => ({ kind: "user", id: userId, ...member }));
  });

const fetchAgents = (eventId: string) =>
  shared(eventId, Number.POSITIVE_INFINITY, async () => {
    const { agents } = await listEventMentionAgents(eventId);
    return agents.map(({ agentId, ...agent }) => ({ kind: "agent", id: agentId, ...agent }));
  });

/** Loads who can be mentioned about an event, once it is `needed`. */
export function useCandidateLists(eventId: string, needed: boolean): CandidateLists {
  const members = useLoaded(needed ? "members" : null, fetchMembers);
  const agents = useLoaded(needed ? eventId : null, () => fetchAgents(eventId));
  const loading = members.loading || agents.loading;
  const { reload: reloadMembers } = members;
  const { reload: reloadAgents } = agents;
  const ensureLoaded = useCallback(() => {
    void reloadMembers();
    void reloadAgents();
  }, [reloadMembers, reloadAgents]);
  return useMemo(
    () => ({ members: members.value ?? [], agents: agents.value ?? [], loading, ensureLoaded }),
    [members.value, agents.value, loading, ensureLoaded],
  );
}
