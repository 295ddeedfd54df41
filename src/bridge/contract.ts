import type {
  ApprovalsPendingSummary,
  DesktopApprovalDecision,
  DesktopApprovalOutcome,
  PendingDesktopLocalApproval,
} from "./approvals";
import type { BrowserLoginSession } from "./browserLogin";
import type {
  CliPluginAuthenticationMethod,
  CliPluginInstallResult,
  CliPluginStatus,
  WecomBotQrResult,
} from "./cliPlugins";
import type { DesktopMcpStatus, DesktopMcpTool } from "./desktopMcp";
import type { LocalCliProvider, LocalCliProviderStatus, LocalCliRunEvent } from "./localCli";
import type {
  DesktopToolsManifest,
  LocalExecutorAuth,
  PublicHostState,
  RegistrationWishes,
  SessionLocalEntry,
} from "./localExecutor";
import type { NetFetchRequest, NetFetchResult, NetStreamNews } from "./netFetch";
import type { NotificationNavigatePayload, OsNotificationPayload } from "./notifications";
import { type ApiOf, event, message, request } from "./operation";
import type { HostPairing, HostPairingSession } from "./pairing";
import type { DesktopPermissionMode } from "./permissionMode";
import type { DesktopUpdaterState } from "./updater";

/** A missing or null `sessionId` stands for work outside every chat session. */
type InSession<Values = unknown> = { sessionId?: string | null } & Values;

/** Everything the page may ask of the host, and everything the host tells the page. */
export const operations = {
  setWindowAppearance: message<"light" | "dark">("window:appearance"),
  setLanguage: message<"zh" | "en">("window:language"),
  quit: request<() => void>("app:quit"),
  /** Whether the page holds text that a quit would lose. */
  setUnsavedText: message<boolean>("app:unsaved-text"),
  /** Has what the page has stored written to the disk at once, and not up to a minute later. */
  writeStorage: message<void>("app:write-storage"),
  /** Keeps the computer from falling asleep by itself, until told otherwise or the page begins anew. */
  keepAwake: message<boolean>("app:keep-awake"),
  /** A quit waits for the user, who decides on the unsaved text first. */
  onQuitHeld: event("app:quit-held"),
  /** The same for a reload. */
  onReloadHeld: event("app:reload-held"),
  /** The computer has slept, so that all that the page shows may be hours old. */
  onAwake: event("app:awake"),
  getDeviceDisplayName: request<() => string>("device:display-name"),
  startBrowserLogin: request<() => BrowserLoginSession | null>("auth:browser-login"),
  netFetch: request<(request: NetFetchRequest) => NetFetchResult>("net:fetch"),
  /** The same for a reply that is read while it arrives. The page makes up the id. */
  netStream: {
    open: message<{ id: string; request: NetFetchRequest }>("net-stream:open"),
    onNews: event<{ id: string; news: NetStreamNews }>("net-stream:news"),
    close: message<string>("net-stream:close"),
  },
  /** Tells the token that the service has refused. */
  onSessionExpired: event<string>("session:expired"),

  showOsNotification: request<(payload: OsNotificationPayload) => void>("notification:show"),
  onNotificationNavigate: event<NotificationNavigatePayload>("notification:navigate"),
  setBadgeCount: request<(count: number) => void>("badge:set"),
  openDetailsInApp: request<(url: string) => void>("details:open"),

  secureStore: {
    get: request<(key: string) => string | null>("secure-store:get"),
    set: request<(key: string, value: string) => void>("secure-store:set"),
    delete: request<(key: string) => void>("secure-store:delete"),
    /** Forgets the signed-in session and nothing else. */
    clearAuth: request<() => void>("secure-store:clear-auth"),
  },

  updater: {
    getState: request<() => DesktopUpdaterState>("updater:get-state"),
    check: request<() => DesktopUpdaterState>("updater:check"),
    quitAndInstall: request<() => void>("updater:quit-and-install"),
    dismiss: request<() => void>("updater:dismiss"),
    /** Answers whether the system's browser has opened it. */
    openDownloadPage: request<() => boolean>("updater:open-download-page"),
    onStatus: event<DesktopUpdaterState>("updater:status"),
  },

  meetingRecording: {
    /** Holds some of the disk, which `leaveRoom` gives up once there is no other room for the sound. */
    takeRoom: request<() => void>("meeting-recording:take-room"),
    leaveRoom: request<() => void>("meeting-recording:leave-room"),
    onAppQuit: event("meeting-recording:app-quit"),
  },

  shell: {
    openPath:
      request<(path: string) => { ok: true } | { ok: false; error: string }>("shell:open-path"),
  },

  workspace: {
    selectRoot:
      request<() => { ok: true; rootPath: string } | { ok: false; cancelled: true }>(
        "workspace:select-root",
      ),
  },

  localExecutor: {
    /** The settings of the person's chats come along: from now on agents may ask for work in any. */
    setAuth:
      request<
        (auth: LocalExecutorAuth | null, sessions?: Record<string, SessionLocalEntry>) => void
      >("local-executor:set-auth"),
    setWorkspaceRoot: request<(choice: InSession<{ rootPath?: string | null }>) => void>(
      "local-executor:set-workspace-root",
    ),
    setPermissionMode: request<(choice: InSession<{ mode: DesktopPermissionMode }>) => void>(
      "local-executor:set-permission-mode",
    ),
    setFocusedSession: request<(session: InSession) => void>("local-executor:set-focused-session"),
    start: request<(session: InSession) => void>("local-executor:start"),
    stop: request<(session: InSession) => void>("local-executor:stop"),
    getHostState: request<() => PublicHostState | null>("local-executor:get-host-state"),
    getToolsManifest: request<() => DesktopToolsManifest>("local-executor:get-tools-manifest"),

    setShellAllowlist: request<(prefixes: string[]) => void>("local-executor:set-shell-allowlist"),
    /** Answers the whole list. */
    addShellAllowlistPrefix: request<(prefix: string) => string[]>(
      "local-executor:add-shell-allowlist-prefix",
    ),

    onRequestApproval: event<PendingDesktopLocalApproval>("local-executor:request-approval"),
    onCancelApproval: event<{ requestId: string }>("local-executor:cancel-approval"),
    onApprovalsPendingSummary: event<ApprovalsPendingSummary>("local-executor:approvals-pending"),
    resolveApproval: request<(decision: DesktopApprovalDecision) => DesktopApprovalOutcome>(
      "local-executor:resolve-approval",
    ),
    /**
     * Tells that a question has gone from the screen for good. One of the host's own counts as
     * declined; one of the service's stays open there, for the user's other devices.
     */
    declineApproval: request<(requestId: string) => void>("local-executor:decline-approval"),
    /**
     * Tells that the user has stopped a chat's turn, which may still go on or even begin at the
     * service, and how many questions the chat had by then. Nothing more is carried out for it, and what it
     * asks the user is declined, until the page takes that back with null, as it does before the next turn.
     * A chat with more questions has been asked something elsewhere, and that counts as the next turn, too.
     */
    setTurnStopped: request<(turn: { sessionId: string; asked: number | null }) => void>(
      "local-executor:set-turn-stopped",
    ),
    /**
     * Tells whether a new chat has asked something and has no session yet, as far as the page knows.
     * What chats that are not known here call for then waits: it may be that one, of which the host
     * is still to learn what it may do, or that it was stopped.
     */
    setNewChatAwaited: request<(awaited: boolean) => void>("local-executor:set-new-chat-awaited"),
    /** Tells of a coding agent's turn that the service has taken. Its call may get lost on the way here. */
    expectCall: request<(requestId: string) => void>("local-executor:expect-call"),

    ensureHostRegistered: request<(wishes?: RegistrationWishes) => PublicHostState | null>(
      "local-executor:ensure-host-registered",
    ),
    createPairingSession: request<() => HostPairingSession>(
      "local-executor:create-pairing-session",
    ),
    listPairings: request<() => HostPairing[]>("local-executor:list-pairings"),
    approvePairing: request<(pairingId: string) => void>("local-executor:approve-pairing"),
    rejectPairing: request<(pairingId: string) => void>("local-executor:reject-pairing"),
    revokePairing: request<(pairingId: string) => void>("local-executor:revoke-pairing"),
  },

  desktopMcp: {
    getStatus: request<() => DesktopMcpStatus>("desktop-mcp:get-status"),
    onStatus: event<DesktopMcpStatus>("desktop-mcp:status"),
    /** Waits a moment for servers that are starting, as do `start` and `reload`. */
    listTools: request<() => DesktopMcpTool[]>("desktop-mcp:list-tools"),
    /** Starts what the configuration names and what does not run yet. */
    start: request<() => DesktopMcpStatus>("desktop-mcp:start"),
    /** Ends all servers and starts them anew. */
    reload: request<() => DesktopMcpStatus>("desktop-mcp:reload"),
    /** Answers the path of the configuration file, as does `openConfigDir`. */
    ensureConfig: request<() => string>("desktop-mcp:ensure-config"),
    openConfigDir: request<() => string>("desktop-mcp:open-config-dir"),
  },

  localCli: {
    detect: request<() => Record<LocalCliProvider, LocalCliProviderStatus>>("local-cli:detect"),
    setEnabled:
      request<(provider: LocalCliProvider, enabled: boolean) => void>("local-cli:set-enabled"),
    onEvent: event<LocalCliRunEvent>("local-cli:event"),
  },

  cliPlugins: {
    list: request<() => CliPluginStatus[]>("cli-plugins:list"),
    install: request<(slug: string) => CliPluginInstallResult>("cli-plugins:install"),
    /** `method` is "qr" when left out. */
    openAuthentication: request<(slug: string, method?: CliPluginAuthenticationMethod) => void>(
      "cli-plugins:open-authentication",
    ),
    createWecomBotByQr: request<(slug?: string) => WecomBotQrResult | null>(
      "cli-plugins:create-wecom-bot",
    ),
  },
};

export type DesktopApi = ApiOf<typeof operations>;
