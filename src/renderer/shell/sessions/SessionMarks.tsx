import { Monitor } from "lucide-react";
import { useHostOffline } from "@/renderer/chat/desktopHost";
import { codingAgentOf } from "@/renderer/client/agents/codingAgents";
import type { ChatSessionSummary } from "@/renderer/client/chats/chatSessions";
import { resolveDesktopAssetUrl } from "@/renderer/client/pictures/assets";
import { formatDesktopAgentMessage, getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { Bead } from "@/renderer/kit/Status";

/** Chats that were begun in this client work on a computer, too, even before one is bound. */
function sessionShowsHostIcon({ boundHostId, originClientPlatform }: ChatSessionSummary) {
  return Boolean(boundHostId) || originClientPlatform === "electron";
}

/** Tells that the chat works on a computer, and whether that one is reachable. */
export function SessionHostMark({ session }: { session: ChatSessionSummary }) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const offline = useHostOffline(session);
  if (!sessionShowsHostIcon(session)) return <span className="size-4 shrink-0" />;
  const displayName = session.boundHost?.displayName.trim() || "Host";
  return (
    <span
      title={
        offline
          ? text.sessionHostOffline
          : formatDesktopAgentMessage(text.sessionHostTooltip, { displayName })
      }
      className="relative grid size-4 shrink-0 place-items-center"
    >
      <Monitor aria-hidden className="size-3.5 text-faint" />
      <Bead
        state={offline ? "offline" : "online"}
        className="-right-px absolute bottom-0 size-1.5 ring-[1.5px] ring-window"
      />
    </span>
  );
}

/** Names the coding agent whose work a chat is. */
export function SessionProviderMark({ session }: { session: ChatSessionSummary }) {
  const provider = session.executionMode === "local_cli" && session.cliProvider?.trim();
  if (!provider) return null;
  const icon = resolveDesktopAssetUrl(codingAgentOf(provider)?.icon);
  if (icon)
    return <img src={icon} alt="" title={provider} className="size-4 shrink-0 rounded-sm" />;
  return (
    <span
      title="Local CLI"
      className="max-w-16 truncate rounded-sm bg-muted px-1 font-medium font-mono text-2xs/4 text-muted-foreground"
    >
      {provider.toLowerCase()}
    </span>
  );
}
