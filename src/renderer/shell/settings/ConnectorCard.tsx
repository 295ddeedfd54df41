import { Check, Folder, Pencil, Trash2, X } from "lucide-react";
import { type FormEvent, useRef, useState } from "react";
import { codingAgentOf } from "@/renderer/client/agents/codingAgents";
import type { LocalCliConnector } from "@/renderer/client/agents/localCliConnectors";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { Badge } from "@/renderer/kit/Badge";
import { Button } from "@/renderer/kit/Button";
import { useBorrowedFocus } from "@/renderer/kit/focus";
import { IconButton } from "@/renderer/kit/IconButton";
import { Input } from "@/renderer/kit/Input";
import { useKeyLayer } from "@/renderer/kit/keys";
import { ConnectorPicture } from "./ConnectorPicture";

function ConnectorName({ name, isEnabled, localCli }: LocalCliConnector) {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  return (
    <div className="min-w-0 flex-1">
      <p className="flex items-center gap-2">
        <b title={name} className="truncate">
          {name}
        </b>
        {localCli && (
          <Badge variant="outline">
            {codingAgentOf(localCli.provider)?.program ?? localCli.provider}
          </Badge>
        )}
        {!isEnabled && <Badge>{text.settingsLocalCliUnavailable}</Badge>}
      </p>
      {localCli?.workspaceRoot && (
        <code
          title={localCli.workspaceRoot}
          className="block truncate text-muted-foreground text-xs/4.5"
        >
          {localCli.workspaceRoot}
        </code>
      )}
    </div>
  );
}

interface NameFormProps {
  draft: string;
  busy: boolean;
  onChange(draft: string): void;
  onSave(): void;
  onCancel(): void;
}

function NameForm({ draft, busy, onChange, onSave, onCancel }: NameFormProps) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const field = useBorrowedFocus<HTMLInputElement>();

  function submit(event: FormEvent) {
    event.preventDefault();
    if (!busy && draft.trim()) onSave();
  }

  return (
    <form onSubmit={submit} className="flex min-w-0 flex-1 items-center gap-1">
      <Input
        ref={field}
        aria-label={text.settingsLocalCliConnectorNameLabel}
        value={draft}
        onFocus={(event) => event.target.select()}
        onChange={(event) => onChange(event.target.value)}
        className="h-8 sm:h-8"
      />
      <IconButton
        type="submit"
        label={text.settingsLocalCliConnectorRenameSave}
        busy={busy}
        disabled={!draft.trim()}
      >
        <Check aria-hidden />
      </IconButton>
      <IconButton label={text.settingsLocalCliConnectorCancel} onClick={onCancel}>
        <X aria-hidden />
      </IconButton>
    </form>
  );
}

function DeletionBar(props: { busy: boolean; onDelete(): void; onCancel(): void }) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const cancelButton = useBorrowedFocus<HTMLButtonElement>();
  return (
    <div className="flex flex-wrap items-center justify-end gap-2 pt-2">
      <p className="min-w-0 flex-1 basis-60 text-muted-foreground">
        {text.settingsLocalCliConnectorDeleteConfirmBody}
      </p>
      <Button variant="destructive" size="xs" busy={props.busy} onClick={props.onDelete}>
        {text.settingsLocalCliConnectorDeleteConfirmAction}
      </Button>
      <Button
        ref={cancelButton}
        variant="outline"
        size="xs"
        disabled={props.busy}
        onClick={props.onCancel}
      >
        {text.settingsLocalCliConnectorDeleteCancel}
      </Button>
    </div>
  );
}

interface ConnectorCardProps {
  connector: LocalCliConnector;
  busy: boolean;
  onRename(name: string): Promise<boolean>;
  onChangeWorkspace(): void;
  onDelete(): void;
}

/** A coding agent in a folder of this computer. */
export function ConnectorCard(props: ConnectorCardProps) {
  const { connector, busy, onRename, onChangeWorkspace, onDelete } = props;
  const { name, avatarUrl, isEnabled, localCli } = connector;
  const text = getDesktopPagesMessages(useLocale().locale);
  /** Null as long as nothing else than the name has been typed. */
  const [typed, setTyped] = useState<string | null>(null);
  const draft = typed ?? name;
  const [open, setOpen] = useState<"name" | "deletion" | null>(null);
  const card = useRef<HTMLLIElement>(null);
  const action = { size: "icon-xs", disabled: busy } as const;

  function cancel() {
    setTyped(null);
    setOpen(null);
  }

  /** A name that the service refuses stays for another try. */
  async function save() {
    if (await onRename(draft.trim())) setTyped(null);
    setOpen(null);
  }

  useKeyLayer(({ key, target }) => {
    if (busy || key !== "Escape" || !card.current?.contains(target as Node)) return false;
    cancel();
    return true;
  }, open !== null);

  return (
    <li ref={card} className="py-2 pr-3 pl-4">
      <div className="flex min-h-8 items-center gap-2">
        <ConnectorPicture
          name={name}
          avatarUrl={avatarUrl}
          provider={localCli?.provider}
          online={isEnabled}
        />
        {open === "name" ? (
          <NameForm draft={draft} busy={busy} onChange={setTyped} onSave={save} onCancel={cancel} />
        ) : (
          <ConnectorName {...connector} />
        )}
        {/* Hidden only, so that the focus can come back to them. */}
        <span hidden={open !== null} className="flex gap-2">
          <IconButton
            {...action}
            label={text.settingsLocalCliConnectorChangeWorkspace}
            onClick={onChangeWorkspace}
          >
            <Folder aria-hidden />
          </IconButton>
          <IconButton
            {...action}
            label={text.settingsLocalCliConnectorRename}
            onClick={() => setOpen("name")}
          >
            <Pencil aria-hidden />
          </IconButton>
          <IconButton
            {...action}
            label={text.settingsLocalCliConnectorDelete}
            className="hover:text-destructive"
            onClick={() => setOpen("deletion")}
          >
            <Trash2 aria-hidden />
          </IconButton>
        </span>
      </div>
      {open === "deletion" && <DeletionBar busy={busy} onDelete={onDelete} onCancel={cancel} />}
    </li>
  );
}
