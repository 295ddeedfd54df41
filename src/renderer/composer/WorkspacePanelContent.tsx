import { Folder, FolderOpen, FolderPlus, X } from "lucide-react";
import { workspaceRootBasename } from "@/renderer/client/chats/workspaceRoot";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { panelRowClasses } from "./panelClasses";

/** Shows a folder in the system's file manager. */
export function openWorkspaceFolder(root: string) {
  void window.api?.shell.openPath(root);
}

interface WorkspacePanelContentProps {
  root: string | null;
  disabled: boolean;
  onPick(): void;
  onClear(): void;
}

export function WorkspacePanelContent(props: WorkspacePanelContentProps) {
  const { root, disabled, onPick, onClear } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const Icon = root ? Folder : FolderPlus;
  return (
    <div className="flex items-center gap-0.5">
      <button
        type="button"
        title={root ?? text.workspaceHint}
        disabled={disabled}
        className={cn(panelRowClasses, "min-w-0")}
        onClick={onPick}
      >
        <Icon aria-hidden />
        <span className="truncate">{root ? workspaceRootBasename(root) : text.workspacePick}</span>
      </button>
      {root && (
        <>
          <IconButton
            size="icon-xs"
            label={text.workspaceOpen}
            disabled={disabled}
            onClick={() => openWorkspaceFolder(root)}
          >
            <FolderOpen aria-hidden />
          </IconButton>
          <IconButton
            size="icon-xs"
            label={text.workspaceClear}
            disabled={disabled}
            onClick={onClear}
          >
            <X aria-hidden />
          </IconButton>
        </>
      )}
    </div>
  );
}
