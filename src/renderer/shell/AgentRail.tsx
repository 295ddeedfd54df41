import { useLocation, useNavigate } from "react-router";
import { beginChat } from "@/renderer/chat/newChat";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { leaveBy } from "@/renderer/kit/leaving";
import type { NavIconKey } from "./NavIcon";
import { isAgentRoute } from "./navigation";
import { SidebarEntryLabel, sidebarEntryClasses } from "./SidebarEntry";
import { DesktopSessionRail } from "./sessions/DesktopSessionRail";

function useAgentRailNewChat() {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  return () =>
    leaveBy(async () => {
      beginChat();
      if (!isAgentRoute(pathname)) await navigate("/agent");
    });
}

interface RailActionProps {
  icon: NavIconKey;
  label: string;
  expanded: boolean;
  onClick(): void;
}

function RailAction({ icon, label, expanded, onClick }: RailActionProps) {
  return (
    <button type="button" title={label} onClick={onClick} className={sidebarEntryClasses(expanded)}>
      <SidebarEntryLabel icon={icon} label={label} expanded={expanded} />
    </button>
  );
}

interface AgentRailActionsProps {
  expanded: boolean;
  onExpandSidebar(): void;
}

/** Begins a chat, and in the collapsed sidebar brings the list of chats into view. */
export function AgentRailActions({ expanded, onExpandSidebar }: AgentRailActionsProps) {
  const text = getDesktopShellMessages(useLocale().locale);
  const startNewChat = useAgentRailNewChat();
  return (
    <>
      <RailAction
        icon="newChat"
        label={text.railNewChat}
        expanded={expanded}
        onClick={startNewChat}
      />
      {!expanded && (
        <RailAction
          icon="history"
          label={text.railHistory}
          expanded={expanded}
          onClick={onExpandSidebar}
        />
      )}
    </>
  );
}

/** The list of chats with its head. */
export function AgentRailSessions() {
  const startNewChat = useAgentRailNewChat();
  return (
    <div className="mt-4">
      <DesktopSessionRail onNewChat={startNewChat} />
    </div>
  );
}
