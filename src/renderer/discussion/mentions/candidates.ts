import { createContext, useCallback, useContext, useMemo } from "react";
import { listEventMentionAgents } from "@/renderer/client/events/eventComments";
import { useLoaded } from "@/renderer/client/loading";
import { listOrganizationMembers } from "@/renderer/client/members";
import { listPluginShelfSkillInstallations } from "@/renderer/client/pluginMarket";
import { textOf } from "@/renderer/client/serviceRecords";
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
  /** Not all of them are known yet. */
  loading: boolean;
  /** Asks again for what could not be had or is no longer fresh. */
  ensureLoaded(): void;
}

const nobody: CandidateLists = { members: [], agents: [], loading: false, ensureLoaded() {} };
export const MentionCandidatesContext = createContext(nobody);

/** Who can be mentioned in the discussion around, and what they look like. */
export const useMentionCandidates = () => useContext(MentionCandidatesContext);

/** A skill of the organisation, which a text names to the agents that read it. */
export interface MentionSkillOption {
  kind: "skill";
  /** Its slug. */
  id: string;
  label: string;
}

const FRESH_MS = 5 * 60_000;

/** Every discussion asks for the same: one answer serves all, unless it was a failure. */
function sharedList<Row>(ask: () => Promise<Row[]>) {
  const latest = createOwnedStore<{ answer: Promise<Row[]>; askedAt: number } | null>(() => null);
  return () => {
    const own = latest.present();
    const known = own.get();
    if (known && Date.now() - known.askedAt <= FRESH_MS) return known.answer;
    const answer = ask();
    const asked = { answer, askedAt: Date.now() };
    own.set(asked);
    answer.catch(() => own.set((now) => (now === asked ? null : now)));
    return answer;
  };
}

const fetchMembers = sharedList(async () =>
  (await listOrganizationMembers()).map(({ userId, ...member }) => ({
    kind: "user" as const,
    id: userId,
    ...member,
  })),
);

export async function fetchSkills() {
  return (await listPluginShelfSkillInstallations()).flatMap((pack): MentionSkillOption[] => {
    const id = textOf(pack.skillSlug ?? pack.slug);
    return id ? [{ kind: "skill", id, label: textOf(pack.skillName ?? pack.name) || id }] : [];
  });
}

async function fetchAgents(eventId: string): Promise<MentionCandidate[]> {
  const agents = await listEventMentionAgents(eventId);
  return agents.map(({ agentId, ...agent }) => ({ kind: "agent", id: agentId, ...agent }));
}

/** Loads who can be mentioned about an event, once it is `needed`. */
export function useCandidateLists(eventId: string, needed: boolean): CandidateLists {
  const members = useLoaded(needed ? "members" : null, fetchMembers);
  const agents = useLoaded(needed ? eventId : null, () => fetchAgents(eventId));
  const loading = [members, agents].some(({ value, loading }) => loading && !value);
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
