import { ChevronDown, Plus } from "lucide-react";
import type { ReactNode } from "react";
import type { LocalCliProvider, LocalCliProviderStatus } from "@/bridge/localCli";
import { codingAgents } from "@/renderer/client/agents/codingAgents";
import { resolveDesktopAssetUrl } from "@/renderer/client/pictures/assets";
import { useLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Badge } from "@/renderer/kit/Badge";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { Bead } from "@/renderer/kit/Status";
import { Switch } from "@/renderer/kit/Switch";

interface ProviderRowProps {
  provider: LocalCliProvider;
  /** Missing until this computer has been searched. */
  status?: LocalCliProviderStatus;
  /** The search runs, or the switch is being carried out. */
  busy: boolean;
  expanded: boolean;
  /** The form for a new connector of this agent is open. */
  adding: boolean;
  /** A connector is being created. */
  creating: boolean;
  onExpand(): void;
  onAddConnector(): void;
  onEnable(enabled: boolean): void;
  children: ReactNode;
}

/** A coding agent: whether it is installed, and whether agents may use it here. */
export function ProviderRow(props: ProviderRowProps) {
  const { provider, status, busy, expanded, adding, creating, children } = props;
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const agent = codingAgents[provider];
  const icon = resolveDesktopAssetUrl(agent.icon);
  const available = status?.available ?? false;
  const found = available ? text.settingsLocalCliAvailable : text.settingsLocalCliUnavailable;
  return (
    <li>
      <div className="flex min-h-12 flex-wrap items-center gap-x-2 gap-y-1 py-1.5 pr-3 pl-4">
        {icon && <img src={icon} alt="" className="size-4 rounded-sm" />}
        <b>{agent.program}</b>
        {available && <Bead state="online" />}
        <Badge>{status ? found : getDesktopShellMessages(locale).loading}</Badge>
        {status?.version && (
          <Badge variant="outline" className="min-w-0 shrink">
            <span title={status.version} className="truncate">
              {/* Some programs put their name first. */}
              {/^\d/.test(status.version) && "v"}
              {status.version}
            </span>
          </Badge>
        )}
        <span className="ml-auto flex items-center gap-2">
          {available && status?.enabled && (
            <Button
              variant="ghost"
              size="xs"
              aria-expanded={adding}
              disabled={creating}
              onClick={props.onAddConnector}
            >
              <Plus aria-hidden />
              {text.settingsLocalCliAddConnector}
            </Button>
          )}
          <Switch
            aria-label={formatDesktopPagesMessage(text.settingsLocalCliEnableAria, {
              provider: agent.program,
            })}
            checked={status?.enabled ?? false}
            disabled={!available || busy}
            onCheckedChange={props.onEnable}
          />
          <Button
            variant="ghost"
            size="icon-xs"
            aria-label={agent.program}
            aria-expanded={expanded}
            onClick={props.onExpand}
          >
            <ChevronDown
              aria-hidden
              className={cn("transition-transform", expanded && "rotate-180")}
            />
          </Button>
        </span>
      </div>
      {expanded && status && (
        <p className="truncate pr-3 pb-3 pl-10 text-muted-foreground text-xs">
          {status.path ? (
            <code title={status.path}>{status.path}</code>
          ) : (
            text.settingsLocalCliNotFound
          )}
        </p>
      )}
      {children}
    </li>
  );
}
