import {
  type ComponentProps,
  type CSSProperties,
  type KeyboardEvent,
  type RefObject,
  useEffect,
  useId,
  useMemo,
  useRef,
  useState,
} from "react";
import { currentMember } from "@/renderer/client/session/memberScope";
import { cn } from "@/renderer/kit/classes";
import { isComposing, useKeyLayer } from "@/renderer/kit/keys";
import { type MentionCandidate, useMentionCandidates } from "./candidates";
import { MentionMirror } from "./MentionMirror";
import { MentionPicker, pickerRowId } from "./MentionPicker";
import {
  applyComposerDisplayChange,
  type ComposerQuery,
  type ComposerText,
  findEdit,
  insertComposerMention,
  isSameQuery,
  placeWhenStored,
  projectComposerPills,
  rebuildComposerValue,
  replaceStretch,
  resolveComposerQuery,
  snapCursorOutOfPill,
  stretchOfTornPills,
  stretchToDelete,
} from "./pills";
import type { Mention } from "./tokens";

const MOST_SHOWN = 8;

/** Members before agents; `query` is what has been typed after "@". */
function findCandidates(
  lists: { members: MentionCandidate[]; agents: MentionCandidate[] },
  query: string,
) {
  const wanted = query.trim().toLowerCase();
  const isOther = ({ id }: MentionCandidate) => id !== currentMember()?.personId;
  return [...lists.members.filter(isOther), ...lists.agents]
    .filter(({ label, email }) => `${label}\n${email ?? ""}`.toLowerCase().includes(wanted))
    .slice(0, MOST_SHOWN);
}

/** Has the browser write the text as if it were typed, so that an undo can take it back. */
function writeInto(field: HTMLTextAreaElement | null, next: string) {
  if (!field) return;
  const { start, end, written } = findEdit(field.value, next);
  field.setSelectionRange(start, end);
  document.execCommand(written ? "insertText" : "delete", false, written);
}

interface MentionTextareaProps extends Omit<ComponentProps<"textarea">, "value" | "onChange"> {
  ref: RefObject<HTMLTextAreaElement | null>;
  /** As the service stores it, with tokens for those whom it names. */
  value: string;
  onChange(value: string): void;
  /** Agents only hear of a comment when it is sent. */
  offersAgents?: boolean;
}

/**
 * The text field of every comment. Whoever is mentioned is a pill in it, which the caret steps
 * around and which goes whole.
 */
export function MentionTextarea(props: MentionTextareaProps) {
  const { ref, value, onChange, offersAgents = true, rows = 1, className, ...field } = props;
  const { members, agents, loading } = useMentionCandidates();
  const [query, setQuery] = useState<ComposerQuery | null>(null);
  /** The query whose list was closed without a choice. */
  const [dismissed, setDismissed] = useState<ComposerQuery | null>(null);
  const isPicking = query !== null && query !== dismissed;
  const [activeIndex, setActiveIndex] = useState(0);
  const id = useId();
  const anchor = `--${CSS.escape(id)}`;

  const stored = useMemo(() => projectComposerPills(value), [value]);
  const [written, setWritten] = useState({ value, text: stored });
  const shown = written.value === value ? written.text : stored;

  /** Those who have been mentioned here, since an undo or a paste only brings their names back. */
  const [mentioned] = useState(() => new Map<string, Mention>());
  useEffect(() => {
    for (const { kind, id, label } of stored.pills) mentioned.set(label, { kind, id, label });
  }, [stored, mentioned]);
  const findMention = (label: string) =>
    mentioned.get(label) ?? [...members, ...agents].find((candidate) => candidate.label === label);

  const lastCaret = useRef<number>(undefined);

  function look(text: ComposerText, caret: number) {
    const next = resolveComposerQuery(text, caret);
    if (isSameQuery(query, next)) return;
    setQuery(next);
    setActiveIndex(0);
  }

  /** Takes a text over from the field, which shows it as it is. */
  function take(text: ComposerText) {
    const next = rebuildComposerValue(text);
    setWritten({ value: next, text });
    onChange(next);
  }

  /** Hears of what the field has just written for `edit`. */
  const takeOwnEdit = useRef<() => void>(null);

  function edit(text: ComposerText, caret: number) {
    const drawn = projectComposerPills(rebuildComposerValue(text));
    const place = placeWhenStored(text, caret);
    function takeDrawn() {
      look(drawn, place);
      take(drawn);
    }
    if (drawn.display === ref.current?.value) return takeDrawn();
    takeOwnEdit.current = takeDrawn;
    writeInto(ref.current, drawn.display);
    takeOwnEdit.current = null;
    ref.current?.setSelectionRange(place, place);
  }

  const candidates =
    isPicking && query.mode === "mention"
      ? findCandidates({ members, agents: offersAgents ? agents : [] }, query.query)
      : [];
  const active = candidates[activeIndex];

  function pick(candidate: MentionCandidate) {
    if (!query || !ref.current) return;
    const { kind, id, label } = candidate;
    const mention = { kind, id, label };
    const { text, end } = insertComposerMention(
      shown,
      query.start,
      ref.current.selectionEnd,
      mention,
    );
    edit(text, end);
  }

  function moveTo(key: string) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[key];
    if (!step || candidates.length === 0) return false;
    setActiveIndex((activeIndex + step + candidates.length) % candidates.length);
    return true;
  }

  useKeyLayer(({ key, target }) => {
    if (target !== ref.current) return false;
    if (key === "Escape") setDismissed(query);
    else if (active && (key === "Enter" || key === "Tab")) pick(active);
    else return moveTo(key);
    return true;
  }, isPicking);

  function onKeyDown(event: KeyboardEvent<HTMLTextAreaElement>) {
    const { key, repeat, nativeEvent, currentTarget } = event;
    if (isComposing(nativeEvent)) return;
    // Layers get no keys that are held down.
    if (repeat && active && (moveTo(key) || key === "Enter")) event.preventDefault();
    if (key !== "Backspace" && key !== "Delete") return;
    const { selectionStart, selectionEnd } = currentTarget;
    const stretch = stretchToDelete(shown, selectionStart, selectionEnd, key);
    if (!stretch) return;
    event.preventDefault();
    edit(replaceStretch(shown, stretch.start, stretch.end, ""), stretch.start);
  }

  return (
    <div
      style={{ anchorName: anchor } as CSSProperties}
      className={cn(
        "grid grid-cols-1 overflow-y-auto rounded-lg border border-input shadow-control transition-colors focus-within:border-ring focus-within:outline-1 focus-within:outline-ring has-disabled:opacity-50",
        className,
      )}
    >
      <textarea
        {...field}
        ref={ref}
        value={shown.display}
        style={{ minHeight: `calc(${rows}lh + 1rem)` }}
        aria-autocomplete="list"
        aria-controls={isPicking ? id : undefined}
        aria-activedescendant={active && pickerRowId(id, activeIndex)}
        className={cn(
          "field-sizing-content col-start-1 row-start-1 w-full resize-none bg-transparent px-3 py-2 text-sm/5 outline-none",
          shown.pills.length > 0 && "text-transparent caret-foreground",
        )}
        onChange={({ currentTarget, nativeEvent }) => {
          if (takeOwnEdit.current) return takeOwnEdit.current();
          const { isComposing, inputType } = nativeEvent as InputEvent;
          const text = applyComposerDisplayChange(shown, currentTarget.value, findMention);
          const torn = /^delete(?:Word|SoftLine|HardLine)/.test(inputType)
            ? stretchOfTornPills(shown, currentTarget.value)
            : null;
          if (torn) edit(replaceStretch(shown, torn.start, torn.end, ""), torn.start);
          // An input method and an undo would lose their way in a text that is put right.
          else if (isComposing || inputType.startsWith("history")) take(text);
          else edit(text, currentTarget.selectionEnd);
        }}
        onCompositionEnd={({ currentTarget }) => look(shown, currentTarget.selectionEnd)}
        onSelect={({ currentTarget }) => {
          const { selectionStart, selectionEnd } = currentTarget;
          const isCaret = selectionStart === selectionEnd;
          const caret = isCaret
            ? snapCursorOutOfPill(shown, selectionEnd, lastCaret.current)
            : selectionEnd;
          if (caret !== selectionEnd) currentTarget.setSelectionRange(caret, caret);
          lastCaret.current = caret;
          look(shown, caret);
        }}
        onKeyDown={onKeyDown}
        onBlur={() => setQuery(null)}
      />
      {shown.pills.length > 0 && <MentionMirror text={shown} />}
      {isPicking && (
        <MentionPicker
          id={id}
          anchor={anchor}
          mode={query.mode}
          candidates={candidates}
          activeIndex={activeIndex}
          loading={loading}
          onPick={pick}
        />
      )}
    </div>
  );
}
