import { Folder, X } from "lucide-react";
import { type FormEvent, useState } from "react";
import type { LocalCliProvider } from "@/bridge/localCli";
import { codingAgents } from "@/renderer/client/agents/codingAgents";
import { selectWorkspaceRoot, workspaceRootBasename } from "@/renderer/client/chats/workspaceRoot";
import { formatApiError } from "@/renderer/client/errors";
import { useLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { Button } from "@/renderer/kit/Button";
import { Field } from "@/renderer/kit/Field";
import { useBorrowedFocus } from "@/renderer/kit/focus";
import { IconButton } from "@/renderer/kit/IconButton";
import { Input } from "@/renderer/kit/Input";
import { ConnectorPicture } from "./ConnectorPicture";
import { type ConnectorDraft, defaultConnectorName } from "./connectors";
import { SettingsError } from "./SettingsGroup";

interface ConnectorFormProps {
  provider: LocalCliProvider;
  busy: boolean;
  error: unknown;
  onCreate(draft: ConnectorDraft): void;
  onClose(): void;
}

/** Binds a coding agent to a folder of this computer. */
export function ConnectorForm(props: ConnectorFormProps) {
  const { provider, busy, error, onCreate, onClose } = props;
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const providerLabel = codingAgents[provider].program;
  const [workspaceRoot, setWorkspaceRoot] = useState<string | null>(null);
  const [name, setName] = useState(providerLabel);
  const [avatarUrl, setAvatarUrl] = useState("");
  const workspaceButton = useBorrowedFocus<HTMLButtonElement>();
  const complete = Boolean(workspaceRoot?.trim() && name.trim());

  /** A name that the user has typed stays. */
  async function chooseWorkspace() {
    const chosen = await selectWorkspaceRoot();
    if (!chosen) return;
    setWorkspaceRoot(chosen);
    setName((typed) =>
      !typed.trim() || typed === providerLabel
        ? defaultConnectorName(providerLabel, chosen)
        : typed,
    );
  }

  function submit(event: FormEvent) {
    event.preventDefault();
    if (busy || !workspaceRoot || !complete) return;
    onCreate({
      provider,
      workspaceRoot: workspaceRoot.trim(),
      name: name.trim(),
      avatarUrl: avatarUrl.trim(),
    });
  }

  return (
    <form
      onSubmit={submit}
      className="grid gap-3 border-t bg-surface px-4 py-3 [&_input]:bg-background"
    >
      <header className="flex items-center gap-2">
        <ConnectorPicture name={name} avatarUrl={avatarUrl} provider={provider} />
        <b className="min-w-0 flex-1 truncate">
          {formatDesktopPagesMessage(text.settingsLocalCliConnectorFormTitle, {
            provider: providerLabel,
          })}
        </b>
        <IconButton
          size="icon-xs"
          label={text.settingsLocalCliConnectorCancel}
          disabled={busy}
          onClick={onClose}
        >
          <X aria-hidden />
        </IconButton>
      </header>
      <Field label={text.settingsLocalCliConnectorWorkspaceLabel}>
        <Button
          ref={workspaceButton}
          variant="outline"
          title={workspaceRoot ?? undefined}
          className="h-auto min-h-9 justify-start px-3 py-1.5 text-left text-ui"
          onClick={chooseWorkspace}
        >
          <span className="sr-only">{text.settingsLocalCliConnectorWorkspaceLabel}</span>
          <Folder aria-hidden className="text-muted-foreground" />
          {workspaceRoot ? (
            <span className="grid min-w-0">
              <span className="truncate">{workspaceRootBasename(workspaceRoot)}</span>
              <code className="truncate text-muted-foreground text-xs/4.5">{workspaceRoot}</code>
            </span>
          ) : (
            text.settingsLocalCliWorkspacePick
          )}
        </Button>
      </Field>
      <Field label={text.settingsLocalCliConnectorNameLabel}>
        <Input value={name} onValueChange={setName} />
      </Field>
      <Field label={text.settingsLocalCliConnectorAvatarLabel}>
        <Input
          value={avatarUrl}
          placeholder={text.settingsLocalCliConnectorAvatarPlaceholder}
          onValueChange={setAvatarUrl}
        />
      </Field>
      {error !== undefined && <SettingsError>{formatApiError(error, locale)}</SettingsError>}
      <footer className="flex justify-end gap-2">
        <Button variant="outline" size="sm" disabled={busy} onClick={onClose}>
          {text.settingsLocalCliConnectorCancel}
        </Button>
        <Button type="submit" size="sm" disabled={busy || !complete}>
          {busy ? text.settingsLocalCliConnectorCreating : text.settingsLocalCliConnectorCreate}
        </Button>
      </footer>
    </form>
  );
}
