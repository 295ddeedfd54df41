import type { LocalCliProvider } from "@/bridge/localCli";
import { selectWorkspaceRoot, workspaceRootBasename } from "@/renderer/client/chats/workspaceRoot";
import { zavikConfig } from "@/renderer/client/config";
import type { ServiceCredentials } from "@/renderer/client/http";
import { useLoaded } from "@/renderer/client/loading";
import {
  createLocalCliConnector,
  deleteLocalCliConnector,
  listLocalCliConnectors,
  updateLocalCliConnector,
} from "@/renderer/client/localCliConnectors";
import { callService } from "@/renderer/client/session/calls";
import { registerHost } from "@/renderer/client/session/hostRegistration";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { useAction } from "@/renderer/kit/action";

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
  const { error: changeError, isBusy, run } = useAction<string>();

  async function create({ avatarUrl, ...draft }: ConnectorDraft) {
    const connector = await callForThisComputer((hostId, credentials) =>
      createLocalCliConnector(
        webBaseUrl,
        { ...draft, hostId, avatarUrl: avatarUrl || undefined },
        credentials,
      ),
    );
    list.put((connectors) => [connector, ...connectors.filter(({ id }) => id !== connector.id)]);
  }

  const rename = (id: string, name: string) =>
    list.change(
      (connectors) => connectors.map((each) => (each.id === id ? { ...each, name } : each)),
      () =>
        callService((credentials) =>
          updateLocalCliConnector(webBaseUrl, id, { name }, credentials),
        ),
    );

  async function changeWorkspace(id: string) {
    const ordered = memberSignal();
    const workspaceRoot = await selectWorkspaceRoot();
    if (!workspaceRoot) return;
    const changed = await callService(
      (credentials) => updateLocalCliConnector(webBaseUrl, id, { workspaceRoot }, credentials),
      ordered,
    );
    list.put((connectors) => connectors.map((each) => (each.id === id ? changed : each)));
  }

  async function remove(id: string) {
    await callService((credentials) => deleteLocalCliConnector(webBaseUrl, id, credentials));
    list.put((connectors) => connectors.filter((connector) => connector.id !== id));
  }

  return {
    list,
    changeError,
    isBusy,
    create,
    rename: (id: string, name: string) => run(() => rename(id, name), id),
    changeWorkspace: (id: string) => run(() => changeWorkspace(id), id),
    remove: (id: string) => run(() => remove(id), id),
  };
}
