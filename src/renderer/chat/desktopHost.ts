import type { DesktopMcpTool } from "@/bridge/desktopMcp";
import type { DesktopToolsManifest } from "@/bridge/localExecutor";
import { allowlist, syncShellAllowlistToMain } from "@/renderer/approvals/shellAllowlist";
import type { ChatSessionSummary } from "@/renderer/client/chats/chatSessions";
import { syncSessionLocalToMain } from "@/renderer/client/chats/chatSettings";
import { useIsConnected } from "@/renderer/client/connection";
import { inTime } from "@/renderer/client/patience";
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

export const getDesktopHost = offer.get;

/**
 * Under which ids the service has known this computer. It gets a new one when either of them has forgotten
 * the last one, as after each start without a keyring.
 */
const registrations = createOwnedStore(() => readRegistrations(null), {
  key: "zavik.desktop.ownHostIds",
  check: readRegistrations,
});

function readRegistrations(stored: unknown) {
  const { computer, hostIds } = recordOrNull(stored) ?? {};
  return { computer: textOf(computer), hostIds: stringArray(hostIds) };
}

function nameOfOtherHost(session: ChatSessionSummary | undefined, { hostId }: DesktopHostOffer) {
  const { boundHostId, boundHost } = session ?? {};
  if (!boundHostId || !hostId) return null;
  if ([hostId, ...registrations.get().hostIds].includes(boundHostId)) return null;
  return boundHost?.displayName.trim() || boundHostId;
}

/** The name of the computer on which the agent of a session works, when that is another than this. */
export const otherHostName = (session: ChatSessionSummary | undefined) =>
  nameOfOtherHost(session, offer.get());

export const useOtherHostName = (session: ChatSessionSummary | undefined) =>
  offer.use((own) => nameOfOtherHost(session, own));

/** Whether agents cannot reach the computer on which a chat works. */
export function useHostOffline(session: ChatSessionSummary | undefined) {
  const isElsewhere = useOtherHostName(session) !== null;
  // They do so by the service, which hears of this computer a while after its start.
  const isConnected = useIsConnected();
  return !isConnected || (isElsewhere && session?.boundHost?.status === "offline");
}

/** Makes sure that the service knows this computer, and answers under which id. */
export async function identifyComputer() {
  const [own, known, allowed] = [offer.present(), registrations.present(), allowlist.present()];
  const host = await registerHost();
  own.set((before) => ({ ...before, hostId: host?.hostId ?? null }));
  if (!host) return null;
  const { hostId, computer } = host;
  const before = known.get();
  const isCopied = before.computer !== "" && before.computer !== computer;
  known.set({ computer, hostIds: [...new Set([...(isCopied ? [] : before.hostIds), hostId])] });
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
  await inTime(gettingReady, READY_LIMIT_MS);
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
