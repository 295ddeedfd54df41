import { useEffect, useId, useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { type Load, together, useLoaded, useRenewed } from "@/renderer/client/loading";
import { carryOut } from "@/renderer/client/orders";
import { useLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { useAction } from "@/renderer/kit/action";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from "@/renderer/kit/Collapsible";
import { Label } from "@/renderer/kit/Label";
import { LongList } from "@/renderer/kit/LongList";
import {
  loadCapabilityAgentBindings,
  setCapabilityAgentBinding,
  subscribeAgentBindings,
} from "./bindingOrders";
import type { PluginShelfAgent } from "./shelf";
import { keyOfItem, type PluginShelfItem } from "./shelfItems";

/** Which agents may use the item. A switch shows at once, and goes back alone when refused. */
export function useAgentBindings(
  item: PluginShelfItem,
  agents: PluginShelfAgent[] | undefined,
  isShown: boolean,
) {
  const key = item.installed && agents ? keyOfItem(item) : null;
  // Each agent is asked for itself, and there may be hundreds.
  const bindings = useRenewed(
    useLoaded(
      key,
      () => loadCapabilityAgentBindings(item, agents ?? []),
      agents?.map(({ id }) => id).join(),
    ),
    isShown,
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
          () => carryOut(send, send),
        ),
      agentId,
    );
  }

  return { ...bindings, switchError: switches.error, isBusy: switches.isBusy, toggleBinding };
}

type Bindings = ReturnType<typeof useAgentBindings>;

export function attachedSummary(
  { value, loading }: Bindings,
  text: ReturnType<typeof getDesktopPagesMessages>,
) {
  if (!value?.length) return loading ? text.pluginBindingsLoading : null;
  const attached = value.filter((row) => row.attached).length;
  const counts = { attached, total: value.length };
  return formatDesktopPagesMessage(text.pluginBindAgentsAttachedSummary, counts);
}

interface AgentBindingsProps {
  bindings: Bindings;
  /** How the list of agents stands. */
  agents: Load<unknown>;
  disabled: boolean;
}

export function AgentBindings({ bindings, agents, disabled }: AgentBindingsProps) {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const { value, switchError, isBusy, toggleBinding } = bindings;
  const [isOpen, setOpen] = useState(false);
  const hint = useId();
  return (
    <Collapsible open={isOpen} onOpenChange={setOpen}>
      <CollapsibleTrigger>
        {text.pluginBindAgentsTitle}
        <span className="ml-2 text-xs">{attachedSummary(bindings, text)}</span>
      </CollapsibleTrigger>
      <ActionError error={switchError} />
      <LoadedContent of={together(agents, bindings)}>
        <CollapsibleContent className="grid gap-2 pt-1">
          <p id={hint} className="text-muted-foreground">
            {text.pluginBindAgentsHint}
          </p>
          {value?.length === 0 && <p className="text-muted-foreground">{text.pluginNoAgents}</p>}
          <ul aria-describedby={hint}>
            <LongList rows={value ?? []}>
              {({ id, name, attached }) => (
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
              )}
            </LongList>
          </ul>
        </CollapsibleContent>
      </LoadedContent>
    </Collapsible>
  );
}
