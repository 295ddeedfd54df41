import { useEffect, useMemo } from "react";
import { useLoaded } from "@/renderer/client/loading";
import { callService } from "@/renderer/client/session/calls";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "@/renderer/kit/action";
import { listPluginShelf } from "./shelf";
import {
  busyKeyOf,
  carryOut,
  isPluginShelfItemBusy,
  type PluginShelfAction,
  type ShelfCall,
} from "./shelfActions";
import {
  buildInstalledPluginItems,
  buildMarketPluginItems,
  type PluginShelfItem,
} from "./shelfItems";

/**
 * The organisation's shelf as a screen shows and changes it. The programs on this computer take
 * long to look up; what the service has does not wait for them.
 */
export function usePluginShelf() {
  const { locale } = useLocale();
  const shelf = useLoaded("shelf", () => callService(listPluginShelf), locale);
  const programs = useLoaded("programs", async () => {
    const probes = await window.api?.cliPlugins.list().catch(() => []);
    return probes ?? [];
  });
  const actions = useAction<string>();

  const { value, reload } = shelf;
  const { value: probes, reload: reloadPrograms } = programs;
  const cloud = value?.items;

  useEffect(() => {
    // Much is done in the browser or a terminal, from where the user comes back.
    const renew = () => {
      void reload();
      void reloadPrograms();
    };
    window.addEventListener("focus", renew);
    return () => window.removeEventListener("focus", renew);
  }, [reload, reloadPrograms]);

  function runAction(action: PluginShelfAction) {
    const ordered = memberSignal();
    const call: ShelfCall = (request) => callService(request, ordered);
    return actions.run(async () => {
      await carryOut(action, call);
      await Promise.all([reload(), reloadPrograms()]);
    }, busyKeyOf(action));
  }

  return {
    ...shelf,
    installed: useMemo(() => buildInstalledPluginItems(cloud ?? [], probes), [cloud, probes]),
    market: useMemo(() => buildMarketPluginItems(cloud ?? [], probes), [cloud, probes]),
    agents: value?.agents ?? noAgents,
    runAction,
    actionError: actions.error,
    isBusy: (item: PluginShelfItem) => isPluginShelfItemBusy(item, actions.isBusy),
  };
}

const noAgents: { id: string; name: string }[] = [];

export type PluginShelfState = ReturnType<typeof usePluginShelf>;
