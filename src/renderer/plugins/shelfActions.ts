import { zavikConfig } from "@/bridge/serviceAddresses";
import { forkOfficialTemplate } from "@/renderer/client/agents/agents";
import {
  createConnectorCredential,
  installConnector,
  putConnectorCredentialMaterial,
  putConnectorInboundRoute,
} from "@/renderer/client/connectorCredentials";
import {
  installMcpConnectionPreset,
  installPluginShelfSkill,
  uninstallPluginShelfConnection,
  uninstallPluginShelfSkill,
} from "@/renderer/client/pluginMarket";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { inOrder } from "@/renderer/kit/queue";
import { type PluginShelfItem, WECOM } from "./shelfItems";

/** What the user can order on the shelf, but for what concerns single agents. */
export type PluginShelfAction =
  | { type: "install-skill" | "uninstall-skill"; slug: string }
  | { type: "install-connection" | "authorize-connection"; presetKey: string }
  | { type: "uninstall-connection"; connectionId: string }
  | { type: "fork-expert"; templateId: string }
  | { type: "install-wecom" }
  | { type: "auth-wecom"; method: "qr" | "manual" }
  | { type: "save-wecom-material"; credentialId: string; capabilityKey: string; url: string }
  | { type: "set-wecom-inbound"; credentialId: string; agentId: string | null };

/** The next sensible step for an item; "complete-on-web" is taken outside the client. */
export type PluginPrimaryAction =
  | "install-wecom"
  | "auth-wecom"
  | "install-skill"
  | "install-connection"
  | "authorize-connection"
  | "complete-on-web"
  | "fork-expert"
  | null;

/** To give agents what is installed is no step of the item: that is done for each agent. */
export function resolvePluginThinPrimary(item: PluginShelfItem): PluginPrimaryAction {
  const { kind, installed, authMode, hasBearer, readiness } = item;
  if (kind === "local") {
    if (readiness === "not_installed") return "install-wecom";
    return readiness === "not_authenticated" ? "auth-wecom" : null;
  }
  if (!installed) {
    if (kind === "expert") return "fork-expert";
    if (kind === "skill") return "install-skill";
    return authMode === "manual" ? "complete-on-web" : "install-connection";
  }
  const needsAuthorization = kind === "connection" && authMode === "oauth" && hasBearer === false;
  return needsAuthorization ? "authorize-connection" : null;
}

export function buildPluginThinAction(
  item: PluginShelfItem,
  primary: Exclude<PluginPrimaryAction, "complete-on-web" | null>,
): PluginShelfAction {
  const { slug, presetKey, templateId } = item;
  switch (primary) {
    case "install-skill":
      return { type: primary, slug };
    case "install-connection":
    case "authorize-connection":
      return { type: primary, presetKey: presetKey || slug };
    case "fork-expert":
      return { type: primary, templateId: templateId || slug };
    case "install-wecom":
      return { type: primary };
    case "auth-wecom":
      return { type: primary, method: "qr" };
  }
}

/** What an action keeps busy. The terminal of the manual sign-in keeps nothing busy here. */
export function busyKeyOf(action: PluginShelfAction) {
  switch (action.type) {
    case "install-wecom":
      return WECOM;
    case "auth-wecom":
      return action.method === "qr" ? WECOM : "terminal";
    case "install-skill":
    case "uninstall-skill":
      return action.slug;
    case "install-connection":
    case "authorize-connection":
      return action.presetKey;
    case "uninstall-connection":
      return action.connectionId;
    case "fork-expert":
      return action.templateId;
    default:
      return action.credentialId;
  }
}

export function isPluginShelfItemBusy(item: PluginShelfItem, isBusy: (key: string) => boolean) {
  const { kind, slug, presetKey, templateId, connectionId } = item;
  const keys = [slug, presetKey, templateId, connectionId, kind === "local" && WECOM];
  return keys.some((key) => key && isBusy(key));
}

/** Makes one call to the service as whoever has ordered the action. */
export type ShelfCall = <Reply>(call: () => Promise<Reply>) => Promise<Reply>;

const { webBaseUrl } = zavikConfig;

const installWecomSkill = (call: ShelfCall) => call(() => installPluginShelfSkill(WECOM));

async function installWecom(call: ShelfCall) {
  const result = await window.api?.cliPlugins.install(WECOM);
  if (!result?.ok) {
    const { pluginsInstallFailed } = getDesktopPagesMessages(readStoredLocale());
    throw new Error(
      formatDesktopPagesMessage(pluginsInstallFailed, { command: result?.command ?? "" }),
    );
  }
  await installWecomSkill(call);
}

/** The user scans a code in the browser; the bot that this makes becomes the organisation's. */
async function connectWecomBot(call: ShelfCall, waitForUser: (waits: boolean) => void) {
  await call(() => installConnector(WECOM));
  waitForUser(true);
  const bot = await window.api?.cliPlugins.createWecomBotByQr(WECOM);
  waitForUser(false);
  if (!bot) return;
  const credential = { source: "QR" as const, idempotencyKey: `wecom-qr-${bot.botId}`, ...bot };
  await call(() => createConnectorCredential(WECOM, credential));
  await installWecomSkill(call);
}

async function openAuthorization(presetKey: string, call: ShelfCall) {
  const reply = await call(() => installMcpConnectionPreset(presetKey));
  const address = resolveOauthUrl(reply?.oauthUrl);
  if (address) openSystemBrowser(address);
}

function resolveOauthUrl(address: string | undefined) {
  const written = address?.trim() ?? "";
  if (/^https?:\/\//i.test(written)) return written;
  return /^\/(?!\/)/.test(written) ? webBaseUrl + written : null;
}

export function openSystemBrowser(address: string) {
  window.open(address, "_blank", "noopener");
}

/** `waitForUser` tells when it is the user's turn, in the browser. */
export async function act(
  action: PluginShelfAction,
  call: ShelfCall,
  waitForUser: (waits: boolean) => void,
): Promise<unknown> {
  switch (action.type) {
    case "install-skill":
      return call(() => installPluginShelfSkill(action.slug));
    case "uninstall-skill":
      return call(() => uninstallPluginShelfSkill(action.slug));
    case "uninstall-connection":
      return call(() => uninstallPluginShelfConnection(action.connectionId));
    case "fork-expert":
      return call(() => forkOfficialTemplate(action.templateId));
    case "install-connection":
    case "authorize-connection":
      return openAuthorization(action.presetKey, call);
    case "install-wecom":
      return installWecom(call);
    case "auth-wecom":
      return action.method === "qr"
        ? connectWecomBot(call, waitForUser)
        : window.api?.cliPlugins.openAuthentication(WECOM, "manual");
    case "save-wecom-material": {
      const { credentialId, capabilityKey, url } = action;
      const material = { capabilityKey, url };
      return call(() => putConnectorCredentialMaterial(credentialId, material));
    }
    case "set-wecom-inbound": {
      const { credentialId, agentId } = action;
      // The last choice counts.
      return inOrder(`inbound:${credentialId}`, () =>
        call(() => putConnectorInboundRoute(credentialId, agentId)),
      );
    }
  }
}
