import { Toolbar } from "@base-ui/react/toolbar";
import type { Editor } from "@tiptap/core";
import type { LucideIcon } from "lucide-react";
import { Fragment, type ReactNode } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { IconButton } from "@/renderer/kit/IconButton";
import { getEditorMessages } from "./editorMessages";
import { type ToolName, tools } from "./tools";
import { useEditorState } from "./useRichEditor";

interface ToolbarButtonProps {
  title: string;
  icon: LucideIcon;
  /** Whether the selection has what the button gives it; none for a button that only acts. */
  active?: boolean;
  disabled?: boolean;
  busy?: boolean;
  onClick(): void;
}

export function ToolbarButton(props: ToolbarButtonProps) {
  const { title, icon: Icon, active, disabled, busy, onClick } = props;
  return (
    <Toolbar.Button
      disabled={disabled || busy}
      aria-pressed={active}
      onClick={onClick}
      render={
        <IconButton
          label={title}
          variant={active ? "secondary" : "ghost"}
          busy={busy}
          // They draw closer before they take a second line.
          className="size-8 max-w-8 grow basis-6 sm:size-8"
        />
      }
    >
      <Icon />
    </Toolbar.Button>
  );
}

function Tool({ editor, name, title }: { editor: Editor; name: ToolName; title: string }) {
  const { icon, isActive, isDisabled, press } = tools[name];
  const active = useEditorState(editor, (editor) => isActive?.(editor));
  const disabled = useEditorState(editor, (editor) => isDisabled?.(editor) ?? false);
  return (
    <ToolbarButton
      title={title}
      icon={icon}
      active={active}
      disabled={disabled}
      onClick={() => press(editor)}
    />
  );
}

interface EditorToolbarProps {
  editor: Editor;
  /** Buttons of the one editor; they stand before the table. */
  children?: ReactNode;
}

/** What can be done to the text. It stays in sight while the text scrolls. */
export function EditorToolbar({ editor, children }: EditorToolbarProps) {
  const text = getEditorMessages(useLocale().locale);
  return (
    <Toolbar.Root
      className="sticky top-(--editor-toolbar-top,0px) z-1 flex flex-wrap items-center gap-0.5 border-b bg-background pb-1 mb-3"
      // The text keeps the focus and with it the selection.
      onMouseDown={(event) => event.preventDefault()}
    >
      {(Object.keys(tools) as ToolName[]).map((name) => (
        <Fragment key={name}>
          {name === "table" && children}
          {name === "undo" && <Toolbar.Separator className="mx-1 h-4 w-px bg-border" />}
          <Tool editor={editor} name={name} title={text[name]} />
        </Fragment>
      ))}
    </Toolbar.Root>
  );
}
