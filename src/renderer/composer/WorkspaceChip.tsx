import { Folder, FolderOpen, FolderPlus } from "lucide-react";
import { useRef, useState } from "react";
import { changeSettings } from "@/renderer/client/chats/chatSettings";
import { selectWorkspaceRoot, workspaceRootBasename } from "@/renderer/client/chats/workspaceRoot";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { nextFieldOf } from "@/renderer/kit/lostFocus";
import { Popover, PopoverTrigger } from "@/renderer/kit/Popover";
import { ComposerPopover } from "./ComposerPopover";
import { openWorkspaceFolder, WorkspacePanelContent } from "./WorkspacePanelContent";

async function pickWorkspace(chatId: string) {
  const member = memberSignal();
  const workspaceRoot = await selectWorkspaceRoot();
  if (workspaceRoot && !member.aborted) changeSettings(chatId, { workspaceRoot });
}

interface WorkspaceChipProps {
  chatId: string;
  root: string | null;
  disabled: boolean;
}

/** The folder that the agent may work in, and the way to choose it. */
export function WorkspaceChip({ chatId, root, disabled }: WorkspaceChipProps) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const Icon = root ? Folder : FolderPlus;
  const name = root ? workspaceRootBasename(root) : text.workspaceStatusPlaceholder;
  const [open, setOpen] = useState(false);
  const picking = useAction();
  const chip = useRef<HTMLSpanElement>(null);

  const hasChosen = useRef(false);

  function choose(order: () => void) {
    hasChosen.current = true;
    setOpen(false);
    order();
  }

  /** Whoever has chosen writes on, unless they have turned to something else while it closed. */
  function finalFocus() {
    const next = hasChosen.current && nextFieldOf(chip.current);
    hasChosen.current = false;
    const { activeElement, body } = document;
    const isHere = activeElement === body || activeElement?.closest("[data-base-ui-portal]");
    return isHere ? next || true : false;
  }

  return (
    <span
      ref={chip}
      className={cn("-ml-1.5 flex shrink-9999 items-center", root ? "min-w-12.5" : "min-w-6.5")}
    >
      <Popover open={open} onOpenChange={setOpen}>
        <PopoverTrigger
          disabled={disabled}
          title={root ?? text.workspaceHint}
          aria-label={root ? `${text.workspaceStatusAria} ${name}` : name}
          render={
            <Button
              variant="ghost"
              size="xs"
              className="min-w-0 shrink gap-1.5 px-1.5 font-normal leading-normal"
            />
          }
        >
          <Icon aria-hidden className="size-3.5 stroke-[1.75]" />
          <span className="truncate">{name}</span>
        </PopoverTrigger>
        <ComposerPopover title={text.workspace} showHeader={false} finalFocus={finalFocus}>
          <WorkspacePanelContent
            root={root}
            disabled={picking.busy || disabled}
            onPick={() => choose(() => picking.run(() => pickWorkspace(chatId)))}
            onClear={() => choose(() => changeSettings(chatId, { workspaceRoot: null }))}
          />
        </ComposerPopover>
      </Popover>
      {root && (
        <IconButton
          size="icon-xs"
          label={text.workspaceOpen}
          onClick={() => openWorkspaceFolder(root)}
        >
          <FolderOpen aria-hidden />
        </IconButton>
      )}
    </span>
  );
}
