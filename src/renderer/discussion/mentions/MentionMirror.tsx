import { useMentionCandidates } from "./candidates";
import { MentionMemberAvatar } from "./MentionMemberAvatar";
import { type ComposerPill, type ComposerText, FACE_SPACE, THIN_SPACE } from "./pills";

function Pill({ kind, id, label }: ComposerPill) {
  const { members, agents } = useMentionCandidates();
  const known = (kind === "user" ? members : agents).find((candidate) => candidate.id === id);
  return (
    <span className="text-link">
      {THIN_SPACE}
      <span className="relative">
        {FACE_SPACE}
        <MentionMemberAvatar
          label={label}
          avatarUrl={known?.avatarUrl}
          className="absolute inset-0 m-auto size-3.5 text-[8px]/none"
        />
      </span>
      {label + THIN_SPACE}
    </span>
  );
}

/**
 * Draws the text of a field in which somebody is mentioned: the same signs in the same type, so that
 * every one of them stands where the field has it.
 */
export function MentionMirror({ text: { display, pills } }: { text: ComposerText }) {
  return (
    <div
      aria-hidden
      className="wrap-break-word pointer-events-none col-start-1 row-start-1 whitespace-pre-wrap px-3 py-2 text-sm/5 [text-autospace:no-autospace]"
    >
      {pills.map((pill, index) => (
        <span key={pill.start}>
          {display.slice(pills[index - 1]?.end ?? 0, pill.start)}
          <Pill {...pill} />
        </span>
      ))}
      {display.slice(pills.at(-1)?.end ?? 0)}
    </div>
  );
}
