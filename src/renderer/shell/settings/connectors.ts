import type { LocalCliProvider } from "@/bridge/localCli";
import {
  createLocalCliConnector,
  deleteLocalCliConnector,
  listLocalCliConnectors,
  updateLocalCliConnector,
} from "@/renderer/client/agents/localCliConnectors";
import { selectWorkspaceRoot, workspaceRootBasename } from "@/renderer/client/chats/workspaceRoot";
import { useLoaded } from "@/renderer/client/loading";
import { carryOut, makeOnce } from "@/renderer/client/orders";
import { useAuth } from "@/renderer/client/session/auth";
import { callService } from "@/renderer/client/session/calls";
import { registerHost } from "@/renderer/client/session/hostRegistration";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { useAction } from "@/renderer/kit/action";

/** Names this computer to the service, which has to know it first. */
async function getHostId() {
  const computer = await callService(registerHost);
  if (computer) return computer.hostId;
  const text = getDesktopPagesMessages(readStoredLocale());
  throw new Error(text.settingsLocalCliConnectorHostIdMissing);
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
  const { isSignedIn } = useAuth();
  const list = useLoaded(isSignedIn ? "connectors" : null, async () =>
    listLocalCliConnectors(await getHostId()),
  );
  const { error: changeError, isBusy, run } = useAction<string>();

  async function create({ avatarUrl, ...draft }: ConnectorDraft) {
    const hostId = await getHostId();
    const wanted = { ...draft, hostId, avatarUrl: avatarUrl || undefined };
    const connector = await makeOnce({
      what: `connector ${JSON.stringify(wanted)}`,
      make: () => createLocalCliConnector(wanted),
      list: () => listLocalCliConnectors(hostId),
      known: list.value,
      isIt: ({ name, localCli }) =>
        name === wanted.name && localCli?.workspaceRoot === wanted.workspaceRoot,
    });
    list.put((connectors) => [connector, ...connectors.filter(({ id }) => id !== connector.id)]);
  }

  function update(id: string, change: Parameters<typeof updateLocalCliConnector>[1]) {
    const send = () => updateLocalCliConnector(id, change);
    return carryOut(send, send);
  }

  const rename = (id: string, name: string) =>
    list.change(
      (connectors) => connectors.map((each) => (each.id === id ? { ...each, name } : each)),
      () => update(id, { name }),
    );

  async function changeWorkspace(id: string) {
    const ordered = memberSignal();
    const workspaceRoot = await selectWorkspaceRoot();
    if (!workspaceRoot) return;
    ordered.throwIfAborted();
    const changed = await update(id, { workspaceRoot });
    list.put((connectors) => connectors.map((each) => (each.id === id ? changed : each)));
  }

  async function remove(id: string) {
    await deleteLocalCliConnector(id);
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
