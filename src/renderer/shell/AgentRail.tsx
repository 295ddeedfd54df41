import { useNavigate } from "react-router";
import { requestDesktopNewChat } from "@/renderer/chat/newChat";
import { useDesktopAgentSessions } from "@/renderer/client/chats/chatSessionsStore";
import { useAuth } from "@/renderer/client/session/auth";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Button } from "@/renderer/kit/Button";
import type { NavIconKey } from "./NavIcon";
import { SidebarEntryLabel, sidebarEntryClasses } from "./SidebarEntry";
import { DesktopSessionRail } from "./sessions/DesktopSessionRail";

function useAgentRailNewChat() {
  const navigate = useNavigate();
  return () => {
    requestDesktopNewChat();
    void navigate("/agent");
  };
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

/** The list of chats, below what went wrong when it was loaded last. */
export function AgentRailSessions() {
  const text = getDesktopShellMessages(useLocale().locale);
  const error = useDesktopAgentSessions((state) => state.error);
  const requestReload = useDesktopAgentSessions((state) => state.requestReload);
  const { tokens } = useAuth();
  const startNewChat = useAgentRailNewChat();
  return (
    <div className="mt-4">
      {error && (
        <div role="alert" className="mb-1 flex items-center gap-1 pl-2 text-destructive text-xs">
          <span className="wrap-anywhere min-w-0 flex-1">{error}</span>
          <Button variant="ghost" size="xs" onClick={requestReload}>
            {text.refresh}
          </Button>
        </div>
      )}
      {/* Searches and messages belong to one organisation. */}
      <DesktopSessionRail key={tokens?.organizationId} onNewChat={startNewChat} />
    </div>
  );
}
