import { RefreshCw } from "lucide-react";
import { useState } from "react";
import type { LocalCliProvider, LocalCliProviderStatus } from "@/bridge/localCli";
import { PROVIDER_ORDER } from "@/renderer/client/agents/codingAgents";
import { formatApiError } from "@/renderer/client/errors";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useLoaded } from "@/renderer/client/loading";
import { useAuth } from "@/renderer/client/session/auth";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { ConnectorCard } from "./ConnectorCard";
import { ConnectorForm } from "./ConnectorForm";
import { type ConnectorDraft, useConnectors } from "./connectors";
import { ProviderRow } from "./ProviderRow";
import { SettingsError, SettingsGroup } from "./SettingsGroup";

type DetectedProviders = Record<LocalCliProvider, LocalCliProviderStatus>;

/** What is installed on this computer, and what the user has switched on. */
function useProviders() {
  const host = window.api?.localCli;
  const detection = useLoaded<DetectedProviders | undefined>("coding-agents", async () =>
    host?.detect(),
  );
  const { busy, error, run } = useAction();

  return {
    detected: detection.value,
    detecting: detection.loading,
    busy: busy || detection.loading,
    error: error ?? detection.error,
    detect: () => run(detection.reload),
    setEnabled: (provider: LocalCliProvider, enabled: boolean) =>
      run(() =>
        detection.change(
          (found) => found && { ...found, [provider]: { ...found[provider], enabled } },
          async () => host?.setEnabled(provider, enabled),
        ),
      ),
  };
}

function ConnectorList(props: ReturnType<typeof useConnectors>) {
  const { list, changeError, isBusy, rename, changeWorkspace, remove } = props;
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const connectors = list.value ?? [];
  return (
    <>
      <h3 className="flex min-h-8 items-center gap-1 px-4 font-normal text-muted-foreground text-xs">
        {text.settingsLocalCliConnectorsTitle}
        {connectors.length > 0 && <span className="tabular-nums">{connectors.length}</span>}
      </h3>
      {changeError !== undefined && (
        <div className="px-4 py-2">
          <SettingsError>{formatApiError(changeError, locale)}</SettingsError>
        </div>
      )}
      <LoadedContent
        of={list}
        failure={text.settingsLocalCliConnectorLoadError}
        className="mx-4 my-3"
        empty={
          connectors.length === 0 && (
            <p className="px-4 py-3 text-muted-foreground">{text.settingsLocalCliConnectorEmpty}</p>
          )
        }
      >
        <ul className="divide-y">
          {connectors.map((connector) => (
            <ConnectorCard
              key={connector.id}
              connector={connector}
              busy={isBusy(connector.id)}
              onRename={(name) => rename(connector.id, name)}
              onChangeWorkspace={() => changeWorkspace(connector.id)}
              onDelete={() => remove(connector.id)}
            />
          ))}
        </ul>
      </LoadedContent>
    </>
  );
}

/** The coding agents of this computer, and the folders in which they work for the organisation. */
export function DesktopLocalCliSettings() {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const { isSignedIn } = useAuth();
  const providers = useProviders();
  const connectors = useConnectors();
  const [expanded, setExpanded] = useState<LocalCliProvider | null>(null);
  const [adding, setAdding] = useState<LocalCliProvider | null>(null);
  const creation = useAction();

  function openForm(provider: LocalCliProvider | null) {
    creation.reset();
    setAdding(provider);
  }

  async function create(draft: ConnectorDraft) {
    await connectors.create(draft);
    setAdding(null);
  }

  return (
    <SettingsGroup
      title={text.settingsLocalCliTitle}
      action={
        <Button variant="ghost" size="xs" disabled={providers.detecting} onClick={providers.detect}>
          <RefreshCw aria-hidden className={cn(providers.detecting && "animate-spin")} />
          {providers.detecting ? text.settingsLocalCliRefreshing : text.settingsLocalCliRefresh}
        </Button>
      }
    >
      {providers.error !== undefined && (
        <div className="px-4 py-3">
          <SettingsError>{formatApiError(providers.error, locale)}</SettingsError>
        </div>
      )}
      <ul aria-label={text.settingsLocalCliProvidersLabel} className="divide-y">
        {PROVIDER_ORDER.map((provider) => (
          <ProviderRow
            key={provider}
            provider={provider}
            status={providers.detected?.[provider]}
            busy={providers.busy}
            expanded={expanded === provider}
            adding={adding === provider}
            creating={creation.busy}
            onExpand={() => setExpanded(expanded === provider ? null : provider)}
            onAddConnector={() => openForm(adding === provider ? null : provider)}
            onEnable={(enabled) => providers.setEnabled(provider, enabled)}
          >
            {adding === provider && (
              <ConnectorForm
                provider={provider}
                busy={creation.busy}
                error={creation.error}
                onCreate={(draft) => creation.run(() => create(draft))}
                onClose={() => openForm(null)}
              />
            )}
          </ProviderRow>
        ))}
      </ul>
      {isSignedIn && <ConnectorList {...connectors} />}
    </SettingsGroup>
  );
}
