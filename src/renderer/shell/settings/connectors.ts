import { useState } from "react";
import type { LocalCliProvider } from "@/bridge/localCli";
import { selectWorkspaceRoot, workspaceRootBasename } from "@/renderer/client/chats/workspaceRoot";
import { zavikConfig } from "@/renderer/client/config";
import type { ServiceCredentials } from "@/renderer/client/http";
import { useLoaded } from "@/renderer/client/loading";
import {
  createLocalCliConnector,
  deleteLocalCliConnector,
  type LocalCliConnector,
  listLocalCliConnectors,
  updateLocalCliConnector,
} from "@/renderer/client/localCliConnectors";
import { callService } from "@/renderer/client/session/calls";
import { registerHost } from "@/renderer/client/session/hostRegistration";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";

const { webBaseUrl } = zavikConfig;

async function callForThisComputer<Reply>(
  call: (hostId: string, credentials: ServiceCredentials) => Promise<Reply>,
) {
  const ordered = memberSignal();
  const computer = await registerHost();
  return callService((credentials) => {
    if (computer) return call(computer.hostId, credentials);
    const text = getDesktopPagesMessages(readStoredLocale());
    throw new Error(text.settingsLocalCliConnectorHostIdMissing);
  }, ordered);
}

/** "Claude Code · my-repo": the name that a connector gets when the user types none. */
export function defaultConnectorName(providerLabel: string, workspaceRoot: string | null) {
  return workspaceRoot
    ? `${providerLabel} · ${workspaceRootBasename(workspaceRoot)}`
    : providerLabel;
}

export interface ConnectorDraft {
  provider: LocalCliProvider;
  workspaceRoot: string;
  name: string;
  avatarUrl: string;
}

/** The connectors of this computer, as the user sees and changes them. */
export function useConnectors() {
  const list = useLoaded("connectors", () =>
    callForThisComputer((hostId, credentials) =>
      listLocalCliConnectors(webBaseUrl, hostId, credentials),
    ),
  );
  const [changeError, setChangeError] = useState<unknown>();

  const setConnectors = (change: (connectors: LocalCliConnector[]) => LocalCliConnector[]) =>
    list.setValue((connectors = []) => change(connectors));

  async function create({ avatarUrl, ...draft }: ConnectorDraft) {
    const connector = await callForThisComputer((hostId, credentials) =>
      createLocalCliConnector(
        webBaseUrl,
        { ...draft, hostId, avatarUrl: avatarUrl || undefined },
        credentials,
      ),
    );
    setConnectors((connectors) => [connector, ...connectors]);
  }

  /** A change that fails leaves the list as it was and tells why in `error`. */
  async function change(order: () => Promise<unknown>) {
    setChangeError(undefined);
    await order().catch(setChangeError);
  }

  async function update(
    id: string,
    values: { name: string } | { workspaceRoot: string },
    ordered = memberSignal(),
  ) {
    const changed = await callService(
      (credentials) => updateLocalCliConnector(webBaseUrl, id, values, credentials),
      ordered,
    );
    setConnectors((connectors) =>
      connectors.map((connector) => (connector.id === id ? changed : connector)),
    );
  }

  async function changeWorkspace(id: string) {
    const ordered = memberSignal();
    const workspaceRoot = await selectWorkspaceRoot();
    if (workspaceRoot) await update(id, { workspaceRoot }, ordered);
  }

  async function remove(id: string) {
    await callService((credentials) => deleteLocalCliConnector(webBaseUrl, id, credentials));
    setConnectors((connectors) => connectors.filter((connector) => connector.id !== id));
  }

  return {
    connectors: list.value ?? [],
    loading: list.loading,
    error: changeError ?? list.error,
    reload() {
      setChangeError(undefined);
      void list.reload();
    },
    create,
    rename: (id: string, name: string) => change(() => update(id, { name })),
    changeWorkspace: (id: string) => change(() => changeWorkspace(id)),
    remove: (id: string) => change(() => remove(id)),
  };
}
