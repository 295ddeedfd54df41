import { baseKeymap, splitBlock } from "@tiptap/pm/commands";
import { closeHistory, history, redo, undo } from "@tiptap/pm/history";
import { keymap } from "@tiptap/pm/keymap";
import type { EditorState } from "@tiptap/pm/state";
import { EditorView } from "@tiptap/pm/view";
import {
  type ClipboardEventHandler,
  type CSSProperties,
  type Ref,
  useEffectEvent,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { useLoaded } from "@/renderer/client/loading";
import { currentMember } from "@/renderer/client/session/memberScope";
import { cn } from "@/renderer/kit/classes";
import { useKeyLayer } from "@/renderer/kit/keys";
import { fetchSkills, useMentionCandidates } from "./candidates";
import {
  type ComposerQueryState,
  changeLines,
  countMentions,
  fieldSchema,
  openLines,
  readPastedLines,
  resolveComposerQueryState,
  writeLines,
  writePlainLines,
} from "./fieldText";
import { MentionMemberAvatar } from "./MentionMemberAvatar";
import { MentionPicker, type PickerOption, pickerRowId } from "./MentionPicker";
import type { Mention } from "./tokens";

const MOST_SHOWN = 8;

/**
 * `query` is what has been typed after "@" or "/". Whoever is called just so comes first, or many
 * longer names and addresses would leave no place; then members before agents.
 */
function findOptions(options: PickerOption[], query: string) {
  const wanted = query.toLowerCase();
  const isNamed = ({ label }: PickerOption) => label.toLowerCase() === wanted;
  const wordsOf = (option: PickerOption) =>
    [option.label, option.kind === "skill" ? option.id : option.email].join("\n");
  return options
    .filter(({ id }) => id !== currentMember()?.personId)
    .filter((option) => wordsOf(option).toLowerCase().includes(wanted))
    .sort((one, other) => Number(isNamed(other)) - Number(isNamed(one)))
    .slice(0, MOST_SHOWN);
}

const plugins = [
  history(),
  keymap({
    ...baseKeymap,
    // The browser selects the text and not the lines.
    "Mod-a": () => false,
    "Shift-Enter": splitBlock,
    "Mod-z": undo,
    "Mod-y": redo,
    "Shift-Mod-z": redo,
  }),
];

interface ShownPill {
  mention: Mention;
  place: HTMLElement;
}

/** Whoever is mentioned, with their face. */
function Pill({ kind, id, label }: Mention) {
  const { members, agents } = useMentionCandidates();
  const known = (kind === "user" ? members : agents).find((candidate) => candidate.id === id);
  return (
    <>
      <MentionMemberAvatar
        label={label}
        avatarUrl={known?.avatarUrl}
        className="-top-px relative mr-0.5 inline-grid size-3.5 align-middle text-[8px]/none"
      />
      {label}
    </>
  );
}

interface Picking extends ComposerQueryState {
  activeIndex: number;
  /** The list was closed without a choice. */
  isDismissed: boolean;
}

interface MentionTextareaProps {
  ref: Ref<{ focus(): void }>;
  /** As the service stores it, with tokens for those whom it names. */
  value: string;
  onChange(value: string): void;
  /** Agents only hear of a comment when it is sent. */
  offersAgents: boolean;
  label: string;
  placeholder?: string;
  rows: number;
  disabled?: boolean;
  className?: string;
  onFocus(): void;
  /** Has what it takes for itself prevented. */
  onPaste: ClipboardEventHandler;
}

/**
 * The text field of every comment. Whoever is mentioned is a pill in it, which the caret steps over
 * and which goes and comes back whole.
 */
export function MentionTextarea(props: MentionTextareaProps) {
  const { ref, value, onChange, offersAgents, label, placeholder, rows, className } = props;
  const { disabled = false, onFocus, onPaste } = props;
  const field = useRef<HTMLDivElement>(null);
  const view = useRef<EditorView>(null);
  const [pills, setPills] = useState<Readonly<Record<string, ShownPill>>>({});

  const { members, agents, loading } = useMentionCandidates();
  const [picking, setPicking] = useState<Picking | null>(null);
  const id = useId();
  const anchor = `--${CSS.escape(id)}`;

  const { mode, query = "", activeIndex = 0 } = picking ?? {};
  const skills = useLoaded(mode === "skill" ? mode : null, fetchSkills);
  const people = offersAgents ? [...members, ...agents] : members;
  const candidates = findOptions(mode === "skill" ? (skills.value ?? []) : people, query);
  const active = candidates[activeIndex];
  /** Without blanks, a sentence goes on right behind a name: soon it finds nobody any more. */
  const isSentence = mode === "mention" && !active && !loading && query.length > 1;
  const isPicking = mode !== undefined && !picking?.isDismissed && !isSentence;

  const textBeforeCaret = ({ selection: { $head } }: EditorState) =>
    $head.parent.textBetween(0, $head.parentOffset, null, "\uFFFC");

  function look(state: EditorState) {
    const next = resolveComposerQueryState(textBeforeCaret(state));
    setPicking((now) => {
      if (now && next?.start === now.start && next.query === now.query) return now;
      const isDismissed = next?.start === now?.start && now?.isDismissed === true;
      // A "/" alone is mostly a sign: the key begins a new line until a skill is asked for.
      const activeIndex = next?.mode === "skill" && next.query === "" ? -1 : 0;
      return next && { ...next, activeIndex, isDismissed };
    });
  }

  function pick({ kind, id, label }: PickerOption) {
    if (!picking || !view.current) return;
    const { state } = view.current;
    const { $head } = state.selection;
    const gap = /\S$/.test(textBeforeCaret(state).slice(0, picking.start)) ? " " : "";
    const named =
      kind === "skill"
        ? fieldSchema.text(`/${label}`)
        : fieldSchema.node("mention", { kind, id, label });
    const parts = [...(gap ? [fieldSchema.text(gap)] : []), named, fieldSchema.text(" ")];
    view.current.dispatch(
      state.tr.replaceWith($head.start() + picking.start, $head.pos, parts).scrollIntoView(),
    );
  }

  function moveTo(key: string) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[key];
    if (!step || candidates.length === 0) return false;
    const next =
      (Math.max(activeIndex, step < 0 ? 0 : -1) + step + candidates.length) % candidates.length;
    setPicking((now) => now && { ...now, activeIndex: next });
    return true;
  }

  useKeyLayer(({ key, target }) => {
    if (target !== field.current) return false;
    if (key === "Escape") setPicking((now) => now && { ...now, isDismissed: true });
    else if (active && (key === "Enter" || key === "Tab")) pick(active);
    else return moveTo(key);
    return true;
  }, isPicking);

  const isEditable = useEffectEvent(() => !disabled);
  const take = useEffectEvent((state: EditorState, isChanged: boolean) => {
    if (isChanged) onChange(writeLines(state));
    // The letters of an input method name nobody yet.
    if (!view.current?.composing) look(state);
  });
  // Layers get no keys that are held down.
  const takeHeldKey = useEffectEvent(
    ({ key, repeat }: KeyboardEvent) =>
      repeat && isPicking && active !== undefined && (moveTo(key) || key === "Enter"),
  );

  useLayoutEffect(() => {
    if (!field.current) return;
    const editor = new EditorView(
      { mount: field.current },
      {
        state: openLines("", plugins),
        editable: () => isEditable(),
        dispatchTransaction(transaction) {
          // However fast somebody types, an undo takes back no more than the mention.
          if (countMentions(transaction.before) !== countMentions(transaction.doc)) {
            closeHistory(transaction);
          }
          editor.updateState(editor.state.apply(transaction));
          take(editor.state, transaction.docChanged);
        },
        clipboardTextSerializer: writePlainLines,
        handleKeyDown: (_view, event) => takeHeldKey(event),
        handlePaste({ state }, { clipboardData }) {
          const lines = clipboardData && readPastedLines(clipboardData);
          if (lines) editor.dispatch(state.tr.replaceSelection(lines).scrollIntoView());
          return lines !== null;
        },
        // Files go to the form around.
        handleDrop: (_view, { dataTransfer }) => Boolean(dataTransfer?.types.includes("Files")),
        nodeViews: {
          mention({ attrs }) {
            const dom = document.createElement("span");
            dom.className = "whitespace-nowrap text-link";
            const key = crypto.randomUUID();
            setPills((all) => ({ ...all, [key]: { mention: attrs as Mention, place: dom } }));
            return { dom, destroy: () => setPills(({ [key]: _gone, ...others }) => others) };
          },
        },
      },
    );
    view.current = editor;
    return () => editor.destroy();
  }, []);

  useLayoutEffect(() => {
    const editor = view.current;
    if (!editor || writeLines(editor.state) === value) return;
    editor.updateState(value ? changeLines(editor.state, value) : openLines("", plugins));
  }, [value]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the editor asks anew
  useLayoutEffect(() => view.current?.setProps({}), [disabled]);
  useImperativeHandle(ref, () => ({ focus: () => view.current?.focus() }));

  return (
    <div
      style={{ anchorName: anchor } as CSSProperties}
      className={cn(
        "grid grid-cols-1 overflow-y-auto rounded-lg border border-input text-sm/5 shadow-control transition-colors focus-within:border-ring focus-within:outline-1 focus-within:outline-ring",
        disabled && "opacity-50",
        className,
      )}
      onPasteCapture={onPaste}
    >
      {/* biome-ignore lint/a11y/useSemanticElements: a text area holds no pills */}
      <div
        ref={field}
        role="textbox"
        tabIndex={disabled ? -1 : 0}
        style={{ minHeight: `calc(${rows}lh + 1rem)` }}
        aria-multiline
        aria-label={label}
        aria-placeholder={placeholder}
        aria-disabled={disabled}
        aria-autocomplete="list"
        aria-controls={isPicking ? id : undefined}
        aria-activedescendant={isPicking && active ? pickerRowId(id, activeIndex) : undefined}
        className="wrap-break-word col-start-1 row-start-1 min-w-0 whitespace-pre-wrap px-3 py-2 outline-none [text-autospace:no-autospace] [&_.ProseMirror-separator]:inline"
        onFocus={onFocus}
        onBlur={() => setPicking(null)}
        onCompositionEnd={() => view.current && look(view.current.state)}
      />
      {value === "" && (
        <span
          aria-hidden
          className="pointer-events-none col-start-1 row-start-1 truncate px-3 py-2 text-muted-foreground"
        >
          {placeholder}
        </span>
      )}
      {Object.entries(pills).map(([key, { mention, place }]) =>
        createPortal(<Pill {...mention} />, place, key),
      )}
      {isPicking && (
        <MentionPicker
          id={id}
          anchor={anchor}
          mode={mode}
          candidates={candidates}
          activeIndex={activeIndex}
          loading={mode === "skill" ? skills.loading : loading}
          hasSkills={skills.value?.length !== 0}
          onPick={pick}
        />
      )}
    </div>
  );
}
