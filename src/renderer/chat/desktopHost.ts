import type { DesktopMcpTool } from "@/bridge/desktopMcp";
import type { DesktopToolsManifest } from "@/bridge/localExecutor";
import { allowlist, syncShellAllowlistToMain } from "@/renderer/approvals/shellAllowlist";
import type { ChatSessionSummary } from "@/renderer/client/chats/chatSessions";
import { syncSessionLocalToMain } from "@/renderer/client/chats/chatSettings";
import { useIsConnected } from "@/renderer/client/connection";
import { recordOrNull, stringArray, textOf } from "@/renderer/client/serviceRecords";
import { registerHost } from "@/renderer/client/session/hostRegistration";
import { createOwnedStore, createPassingStore } from "@/renderer/client/session/ownedStore";

/** What this computer offers to agents; the panes tell it with every turn. */
interface DesktopHostOffer {
  hostId: string | null;
  toolsManifest: DesktopToolsManifest | null;
  mcpTools: DesktopMcpTool[];
  mcpReady: boolean;
}

export const noOffer: DesktopHostOffer = {
  hostId: null,
  toolsManifest: null,
  mcpTools: [],
  mcpReady: false,
};

/** A computer is registered anew for each person and organisation. */
const offer = createPassingStore(() => noOffer);

export const useDesktopHost = offer.use;
export const getDesktopHost = offer.get;

/** Whether agents cannot reach the computer on which a chat works. */
export function useHostOffline(session: ChatSessionSummary | undefined) {
  const ownHostId = useDesktopHost(({ hostId }) => hostId);
  // They do so by the service, which hears of this computer a while after its start.
  const isConnected = useIsConnected();
  const isAway = session?.boundHost?.status === "offline" && worksElsewhere(session, ownHostId);
  return !isConnected || isAway;
}

/** The name of the computer that a session is bound to, when that is another than this. */
export function otherHostName(session: ChatSessionSummary | undefined, hostId: string | null) {
  const { boundHostId, boundHost } = session ?? {};
  if (!boundHostId || !hostId || boundHostId === hostId) return null;
  return boundHost?.displayName.trim() || boundHostId;
}

/**
 * What this computer has been called at the service. It gets another name when either of them has
 * forgotten the last one, as after each start without a keyring.
 */
const ownNames = createOwnedStore(() => readNames(null), {
  key: "zavik.desktop.ownHostIds",
  check: readNames,
});

function readNames(stored: unknown) {
  const { computer, hostIds } = recordOrNull(stored) ?? {};
  return { computer: textOf(computer), hostIds: stringArray(hostIds) };
}

/** Whether the tools of a session run on another computer. */
export const worksElsewhere = (session: ChatSessionSummary | undefined, hostId: string | null) =>
  otherHostName(session, hostId) !== null &&
  !ownNames.get().hostIds.includes(session?.boundHostId ?? "");

/** Makes sure that the service knows this computer, and answers what it is called there. */
export async function identifyComputer() {
  const [own, names, allowed] = [offer.present(), ownNames.present(), allowlist.present()];
  const host = await registerHost();
  own.set((before) => ({ ...before, hostId: host?.hostId ?? null }));
  if (!host) return null;
  const { hostId, computer } = host;
  const before = names.get();
  const isCopied = before.computer !== "" && before.computer !== computer;
  names.set({ computer, hostIds: [...new Set([...(isCopied ? [] : before.hostIds), hostId])] });
  if (isCopied) {
    allowed.set([]);
    await syncShellAllowlistToMain();
  }
  return host;
}

/** Reads what this computer offers, once the local MCP servers that are starting have had a moment. */
export async function refreshDesktopTools() {
  const { desktopMcp, localExecutor } = window.api ?? {};
  if (!desktopMcp || !localExecutor) return;
  try {
    const mcpTools = await desktopMcp.listTools();
    const [{ ready }, toolsManifest, host] = await Promise.all([
      desktopMcp.getStatus(),
      localExecutor.getToolsManifest(),
      localExecutor.getHostState(),
    ]);
    offer.set((before) => ({
      mcpTools,
      mcpReady: ready,
      toolsManifest,
      // A service that has forgotten this computer calls it something else since.
      hostId: before.hostId && (host?.hostId ?? before.hostId),
    }));
  } catch (error) {
    console.warn("[desktop] mcp refresh failed", error);
  }
}

/** How long a turn waits for a computer that is still getting ready for its chat. */
const READY_LIMIT_MS = 10_000;

let gettingReady: Promise<unknown> = Promise.resolve();

/** The offer for a turn that begins now. */
export async function desktopHostOffer() {
  await Promise.race([gettingReady, new Promise((resolve) => setTimeout(resolve, READY_LIMIT_MS))]);
  if (!offer.get().hostId) await identifyComputer().catch(() => {});
  await refreshDesktopTools();
  return offer.get();
}

async function startMcpServers() {
  try {
    await window.api?.desktopMcp.start();
  } catch (error) {
    console.warn("[desktop] MCP servers not started", error);
  }
}

async function serve(chatId: string, sessionId: string | null, signal: AbortSignal) {
  // First, since all that follows can take long while agents already work in the chat.
  await Promise.all([syncSessionLocalToMain(chatId), syncShellAllowlistToMain()]);
  const serversStarted = startMcpServers();
  await identifyComputer().catch((error) => console.warn("[desktop] host not registered", error));
  await serversStarted;
  await refreshDesktopTools();
  if (signal.aborted) return;
  await window.api?.localExecutor.start({ sessionId });
  return () => window.api?.localExecutor.stop({ sessionId });
}

/**
 * Has this computer serve a chat for as long as a pane shows it. Answers the function that ends
 * it: what was begun is stopped once, and what was not yet begun never is.
 */
export function serveChat(chatId: string, sessionId: string | null) {
  const leaving = new AbortController();
  const stop = serve(chatId, sessionId, leaving.signal).catch((error) => {
    console.warn("[desktop] local executor start failed", error);
  });
  gettingReady = stop;
  return () => {
    leaving.abort();
    void stop.then((end) => end?.());
  };
}
