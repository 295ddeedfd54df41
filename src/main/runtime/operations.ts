import { homedir } from "node:os";
import { dirname } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { app, dialog } from "electron";
import { operations } from "@/bridge/contract";
import { migrateDesktopPermissionMode } from "@/bridge/permissionMode";
import { zavikConfig } from "@/bridge/serviceAddresses";
import { handle, sendToPage } from "../bridge";
import { withdrawOsNotifications } from "../notifications";
import { secureStoreDelete, secureStoreGet, secureStoreSet } from "../secureStore";
import { getMainWindow, onNewPage } from "../window/mainWindow";
import { callsInHand, endCalls } from "./calls/calls";
import { expectCall } from "./calls/lostCalls";
import { setTurnStopped } from "./calls/stoppedTurns";
import { configureLocalExecutor } from "./desktop";
import {
  resolveApproval,
  setLocalExecutorAuth,
  stopLocalExecutor,
  welcomeNewPage,
} from "./localExecutor";
import { runsMcpServers, stopDesktopMcpHost } from "./mcp/stdioMcpHost";
import {
  approveLocalExecutorPairing,
  createLocalExecutorPairingSession,
  listLocalExecutorPairings,
  rejectLocalExecutorPairing,
  revokeLocalExecutorPairing,
} from "./pairing";
import { resolveApprovalFromRenderer } from "./permissions/approvals";
import { setLocalExecutorFocusedSession } from "./permissions/cloudApprovals";
import {
  addShellAllowlistPrefix,
  setSessionPermissionMode,
  setShellAllowlist,
} from "./permissions/permissions";
import { getCliPluginCapabilities } from "./plugins/status";
import { ensureHostIdentity, knownHostIdentity, publicStateOf } from "./registration";
import { setNewChatAwaited, setWorkspaceRoot, startSession } from "./sessionSlots";
import { buildDesktopToolsManifest } from "./toolsManifest";
import { storeKnownFiles } from "./workspace/knownFiles";

/** What takes longer to end is killed with the host. */
const QUIT_LIMIT_MS = 3000;

/** Where the last folder was chosen. */
let place = homedir();

async function selectWorkspaceRoot() {
  const options = {
    defaultPath: place,
    properties: ["openDirectory" as const, "createDirectory" as const],
  };
  const window = getMainWindow();
  const { canceled, filePaths } = await (window
    ? dialog.showOpenDialog(window, options)
    : dialog.showOpenDialog(options));
  const [rootPath] = filePaths;
  if (canceled || !rootPath) return { ok: false as const, cancelled: true as const };
  place = dirname(rootPath);
  return { ok: true as const, rootPath };
}

/** Makes the agent runtime part of the program, and lets the page speak to it. */
export function registerLocalExecutorIpc(): void {
  configureLocalExecutor({
    userDataFolder: app.getPath("userData"),
    appVersion: app.getVersion(),
    hasWindow: () => getMainWindow() !== null,
    sendToPage,
    withdrawNotices: withdrawOsNotifications,
    secureStore: { get: secureStoreGet, set: secureStoreSet, delete: secureStoreDelete },
  });
  onNewPage(welcomeNewPage);

  // Before that the user may still stay. Then nothing is shown any more, and programs can clean up.
  let ending: Promise<void> | undefined;
  app.on("will-quit", (event) => {
    storeKnownFiles();
    if (!ending && !runsMcpServers() && callsInHand().size === 0) return;
    event.preventDefault();
    const ended = Promise.all([stopDesktopMcpHost(), endCalls()]);
    ending ??= Promise.race([ended, wait(QUIT_LIMIT_MS)]).then(() => app.exit());
  });

  const { localExecutor, workspace } = operations;
  handle(workspace.selectRoot, selectWorkspaceRoot);
  handle(localExecutor.resolveApproval, resolveApproval);
  handle(localExecutor.declineApproval, (requestId) => {
    resolveApprovalFromRenderer(requestId, false);
  });
  handle(localExecutor.setTurnStopped, ({ sessionId, asked }) => setTurnStopped(sessionId, asked));
  handle(localExecutor.setNewChatAwaited, setNewChatAwaited);
  handle(localExecutor.expectCall, expectCall);
  // A token goes to the service that this client was built for, whatever the page names.
  handle(localExecutor.setAuth, (auth, sessions) =>
    setLocalExecutorAuth(auth && { ...auth, apiBaseUrl: zavikConfig.apiBaseUrl }, sessions),
  );
  handle(localExecutor.setWorkspaceRoot, ({ sessionId = null, rootPath = null }) =>
    setWorkspaceRoot(sessionId, rootPath),
  );
  handle(localExecutor.start, ({ sessionId = null }) => startSession(sessionId));
  handle(localExecutor.stop, ({ sessionId = null }) => stopLocalExecutor(sessionId));
  handle(localExecutor.setShellAllowlist, setShellAllowlist);
  handle(localExecutor.addShellAllowlistPrefix, addShellAllowlistPrefix);
  handle(localExecutor.setPermissionMode, ({ sessionId = null, mode }) => {
    const known = migrateDesktopPermissionMode(mode);
    if (known) setSessionPermissionMode(sessionId, known);
  });
  handle(localExecutor.setFocusedSession, ({ sessionId = null }) =>
    setLocalExecutorFocusedSession(sessionId),
  );
  handle(localExecutor.getHostState, () => publicStateOf(knownHostIdentity()));
  handle(localExecutor.getToolsManifest, async () => {
    await getCliPluginCapabilities();
    return buildDesktopToolsManifest();
  });
  handle(localExecutor.ensureHostRegistered, async (wishes) =>
    publicStateOf(await ensureHostIdentity(wishes)),
  );
  handle(localExecutor.createPairingSession, createLocalExecutorPairingSession);
  handle(localExecutor.listPairings, listLocalExecutorPairings);
  handle(localExecutor.approvePairing, approveLocalExecutorPairing);
  handle(localExecutor.rejectPairing, rejectLocalExecutorPairing);
  handle(localExecutor.revokePairing, revokeLocalExecutorPairing);
}
