import { useEffect, useId, useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import { useLoaded } from "@/renderer/client/loading";
import { useLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { useAction } from "@/renderer/kit/action";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from "@/renderer/kit/Collapsible";
import { Label } from "@/renderer/kit/Label";
import { Waiting } from "@/renderer/kit/Status";
import {
  loadCapabilityAgentBindings,
  setCapabilityAgentBinding,
  subscribeAgentBindings,
} from "./agentBindings";
import type { PluginShelfAgent } from "./shelf";
import { keyOfItem, type PluginShelfItem } from "./shelfItems";

/** Which agents may use the item. A switch shows at once, and goes back alone when refused. */
export function useAgentBindings(
  item: PluginShelfItem,
  agents: PluginShelfAgent[],
  revision: string,
) {
  const key = item.installed ? keyOfItem(item) : null;
  const bindings = useLoaded(
    key,
    () => loadCapabilityAgentBindings(item, agents),
    `${revision} ${agents.map(({ id }) => id)}`,
  );
  const { reload } = bindings;
  useEffect(
    () =>
      subscribeAgentBindings((changed) => {
        if (changed === key) void reload();
      }),
    [key, reload],
  );
  const switches = useAction<string>();

  function toggleBinding(agentId: string, attached: boolean) {
    const send = () => setCapabilityAgentBinding(item, agentId, attached);
    void switches.run(
      () =>
        bindings.change(
          (rows) => rows.map((row) => (row.id === agentId ? { ...row, attached } : row)),
          send,
        ),
      agentId,
    );
  }

  return {
    rows: bindings.value ?? [],
    loading: bindings.loading,
    error: switches.error ?? bindings.error,
    isBusy: switches.isBusy,
    toggleBinding,
  };
}

type Bindings = ReturnType<typeof useAgentBindings>;

export function attachedSummary(
  { rows, loading }: Bindings,
  text: ReturnType<typeof getDesktopPagesMessages>,
) {
  if (rows.length === 0) return loading ? text.pluginBindingsLoading : null;
  const attached = rows.filter((row) => row.attached).length;
  const counts = { attached, total: rows.length };
  return formatDesktopPagesMessage(text.pluginBindAgentsAttachedSummary, counts);
}

interface AgentBindingsProps {
  bindings: Bindings;
  hasAgents: boolean;
  disabled: boolean;
}

export function AgentBindings({ bindings, hasAgents, disabled }: AgentBindingsProps) {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const { rows, loading, error, isBusy, toggleBinding } = bindings;
  const [isOpen, setOpen] = useState(false);
  const hint = useId();
  return (
    <Collapsible open={isOpen} onOpenChange={setOpen}>
      <CollapsibleTrigger>
        {text.pluginBindAgentsTitle}
        <span className="ml-2 text-xs">{attachedSummary(bindings, text)}</span>
      </CollapsibleTrigger>
      <ActionError error={error} />
      <CollapsibleContent className="grid gap-2 pt-1">
        <p id={hint} className="text-muted-foreground">
          {text.pluginBindAgentsHint}
        </p>
        {loading && rows.length === 0 && hasAgents && (
          <Waiting>{text.pluginBindingsLoading}</Waiting>
        )}
        {!hasAgents && <p className="text-muted-foreground">{text.pluginNoAgents}</p>}
        <ul aria-describedby={hint}>
          {rows.map(({ id, name, attached }) => (
            <li key={id} className="not-first:border-t">
              <Label className="min-h-11 gap-3 py-2 font-normal">
                <Checkbox
                  checked={attached}
                  disabled={disabled}
                  // Keeps the focus, unlike a disabled one.
                  readOnly={isBusy(id)}
                  onCheckedChange={(checked) => toggleBinding(id, checked)}
                />
                <span className="wrap-anywhere min-w-0 flex-1">{name}</span>
                <span className="shrink-0 text-muted-foreground text-xs">
                  {isBusy(id)
                    ? text.pluginsWorking
                    : attached
                      ? text.pluginBindingOn
                      : text.pluginBindingOff}
                </span>
              </Label>
            </li>
          ))}
        </ul>
      </CollapsibleContent>
    </Collapsible>
  );
}
