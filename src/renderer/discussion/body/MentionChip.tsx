import { createContext, useContext } from "react";
import { orgWorkerProfilePath } from "@/renderer/client/links/organizationPages";
import { WebLink } from "@/renderer/client/links/WebLink";
import { servicePath } from "@/renderer/client/servicePaths";
import { useCommonMessages } from "@/renderer/i18n/common";
import { useMentionCandidates } from "../mentions/candidates";
import { MentionMemberAvatar } from "../mentions/MentionMemberAvatar";
import { type Mention, resolveMentionDisplayLabel } from "../mentions/tokens";

/** Those whom the service says that a comment means, under their present names. */
export const MeantMembersContext = createContext<readonly Mention[]>([]);

/** Somebody whom a comment names; leads to them. */
export function MentionChip({ mention }: { mention: Mention }) {
  const { aiBadgeAria } = useCommonMessages();
  const { members, agents } = useMentionCandidates();
  const label = resolveMentionDisplayLabel(mention, useContext(MeantMembersContext));
  const isAgent = mention.kind === "agent";
  const known = (isAgent ? agents : members).find(({ id }) => id === mention.id);
  return (
    <WebLink
      href={
        isAgent ? orgWorkerProfilePath(mention.id) : servicePath`/members?highlight=${mention.id}`
      }
      title={isAgent ? `${aiBadgeAria} · ${label}` : undefined}
      className="font-medium text-link hover:underline"
    >
      <MentionMemberAvatar
        label={label}
        avatarUrl={known?.avatarUrl}
        className="-top-px relative mr-1 inline-grid align-middle"
      />
      {label}
    </WebLink>
  );
}
