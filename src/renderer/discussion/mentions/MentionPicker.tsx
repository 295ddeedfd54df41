import { type CSSProperties, useEffect, useRef } from "react";
import { AgentAiBadge } from "@/renderer/client/pictures/AgentAiBadge";
import { useLocale } from "@/renderer/i18n/locale";
import { Badge } from "@/renderer/kit/Badge";
import { cn, popupRowClasses } from "@/renderer/kit/classes";
import { getDiscussionMessages } from "../discussionMessages";
import { type MentionCandidate, type MentionSkillOption, useMentionCandidates } from "./candidates";
import { MentionMemberAvatar } from "./MentionMemberAvatar";

export type PickerOption = MentionCandidate | MentionSkillOption;

interface MentionPickerProps {
  id: string;
  /** Names the field over which it stands, as the style sheet knows it. */
  anchor: string;
  mode: "mention" | "skill";
  /** Those that fit what has been typed. */
  candidates: PickerOption[];
  activeIndex: number;
  loading: boolean;
  /** There are skills, whether they fit or not. */
  hasSkills: boolean;
  onPick(candidate: PickerOption): void;
}

export const pickerRowId = (id: string, index: number) => `${id}-${index}`;

/** The list over a text field in which somebody is being mentioned. The field keeps the focus. */
export function MentionPicker(props: MentionPickerProps) {
  const { id, anchor, mode, candidates, activeIndex, loading, hasSkills, onPick } = props;
  const text = getDiscussionMessages(useLocale().locale);
  const list = useRef<HTMLDivElement>(null);

  const { ensureLoaded } = useMentionCandidates();
  useEffect(ensureLoaded, [ensureLoaded]);
  useEffect(() => list.current?.showPopover(), []);
  useEffect(() => {
    list.current?.children[activeIndex]?.scrollIntoView({ block: "nearest" });
  }, [activeIndex]);

  const nothing = {
    mention: loading ? text.membersLoading : text.noMemberFound,
    skill: loading ? text.skillsLoading : hasSkills ? text.noSkillFound : text.noSkills,
  };
  return (
    <div
      ref={list}
      id={id}
      popover="manual"
      role="listbox"
      aria-label={mode === "skill" ? text.skillHint : text.mentionHint}
      style={{ positionAnchor: anchor } as CSSProperties}
      className="inset-auto m-0 mb-1 max-h-48 w-[anchor-size(width)] min-w-48 animate-enter overflow-y-auto rounded-xl bg-popover p-1 text-popover-foreground shadow-popover [position-area:top_span-right] [position-try-fallbacks:flip-block]"
      // The field would lose the focus.
      onMouseDown={(event) => event.preventDefault()}
    >
      {candidates.map((candidate, index) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the field has the keys
        // biome-ignore lint/a11y/useFocusableInteractive: the field has the focus
        <div
          key={candidate.kind + candidate.id}
          id={pickerRowId(id, index)}
          role="option"
          aria-selected={index === activeIndex}
          data-highlighted={index === activeIndex || undefined}
          className={cn(popupRowClasses, "hover:bg-muted data-highlighted:hover:bg-accent")}
          onClick={() => onPick(candidate)}
        >
          {candidate.kind === "skill" ? (
            <Badge variant="secondary">{text.skillType}</Badge>
          ) : (
            <MentionMemberAvatar {...candidate} className="size-7 text-2xs" />
          )}
          <span className="truncate">{candidate.label}</span>
          {candidate.kind === "agent" && <AgentAiBadge />}
          <span className="ml-auto hidden max-w-2/5 truncate text-muted-foreground text-xs sm:block">
            {candidate.kind === "skill" ? candidate.id : candidate.email}
          </span>
        </div>
      ))}
      {candidates.length === 0 && (
        <p className="px-2 py-1.5 text-muted-foreground text-xs">{nothing[mode]}</p>
      )}
    </div>
  );
}
