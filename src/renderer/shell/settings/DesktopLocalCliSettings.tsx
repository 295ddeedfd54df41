import { RefreshCw } from "lucide-react";
import { useState } from "react";
import type { LocalCliProvider, LocalCliProviderStatus } from "@/bridge/localCli";
import { formatApiError, hostErrorText } from "@/renderer/client/errors";
import { useLoaded } from "@/renderer/client/loading";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { ConnectorCard } from "./ConnectorCard";
import { ConnectorForm } from "./ConnectorForm";
import { type ConnectorDraft, useConnectors } from "./connectors";
import { ProviderRow } from "./ProviderRow";
import { PROVIDER_ORDER } from "./providers";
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
      run(async () => {
        await host?.setEnabled(provider, enabled);
        // The search takes a moment; the switch is not to wait for it.
        detection.setValue(
          (before) => before && { ...before, [provider]: { ...before[provider], enabled } },
        );
        await detection.reload();
      }),
  };
}

function ConnectorList(props: ReturnType<typeof useConnectors>) {
  const { connectors, loading, error, reload, rename, changeWorkspace, remove } = props;
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const shellText = getDesktopShellMessages(locale);
  return (
    <>
      <h3 className="flex min-h-8 items-center gap-1 px-4 font-normal text-muted-foreground text-xs">
        {text.settingsLocalCliConnectorsTitle}
        {connectors.length > 0 && <span className="tabular-nums">{connectors.length}</span>}
      </h3>
      {error !== undefined && (
        <div className="flex items-center gap-2 py-2 pr-3 pl-4">
          <SettingsError>
            {`${text.settingsLocalCliConnectorLoadError}: ${formatApiError(error, locale)}`}
          </SettingsError>
          <Button variant="ghost" size="xs" className="ml-auto" onClick={reload}>
            {shellText.refresh}
          </Button>
        </div>
      )}
      {connectors.length === 0 && (loading || error === undefined) && (
        <p className="px-4 py-3 text-muted-foreground">
          {loading ? shellText.loading : text.settingsLocalCliConnectorEmpty}
        </p>
      )}
      {connectors.length > 0 && (
        <ul className="divide-y">
          {connectors.map((connector) => (
            <ConnectorCard
              key={connector.id}
              connector={connector}
              onRename={(name) => rename(connector.id, name)}
              onChangeWorkspace={() => changeWorkspace(connector.id)}
              onDelete={() => remove(connector.id)}
            />
          ))}
        </ul>
      )}
    </>
  );
}

/** The coding agents of this computer, and the folders in which they work for the organisation. */
export function DesktopLocalCliSettings() {
  const text = getDesktopPagesMessages(useLocale().locale);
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
        <Button
          variant="ghost"
          size="xs"
          disabled={providers.detecting}
          focusableWhenDisabled
          onClick={providers.detect}
        >
          <RefreshCw aria-hidden className={cn(providers.detecting && "animate-spin")} />
          {providers.detecting ? text.settingsLocalCliRefreshing : text.settingsLocalCliRefresh}
        </Button>
      }
    >
      {providers.error !== undefined && (
        <div className="px-4 py-3">
          <SettingsError>{hostErrorText(providers.error)}</SettingsError>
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
      <ConnectorList {...connectors} />
    </SettingsGroup>
  );
}
