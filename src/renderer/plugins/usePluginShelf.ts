import { useCallback, useEffect, useMemo } from "react";
import { useLoaded } from "@/renderer/client/loading";
import { useLocale } from "@/renderer/i18n/locale";
import { listPluginShelf } from "./shelf";
import { isPluginShelfItemBusy } from "./shelfActions";
import {
  buildInstalledPluginItems,
  buildMarketPluginItems,
  type PluginShelfItem,
} from "./shelfItems";
import { runAction, shelfOrders, showShelf } from "./shelfOrders";

/**
 * The organisation's shelf as a screen shows and changes it. The programs on this computer take
 * long to look up; what the service has does not wait for them.
 */
export function usePluginShelf() {
  const { locale } = useLocale();
  const shelf = useLoaded("shelf", listPluginShelf, locale);
  const programs = useLoaded("programs", async () => {
    const probes = await window.api?.cliPlugins.list().catch(() => []);
    return probes ?? [];
  });
  const { running, error } = shelfOrders.use();

  const { value, reload: reloadCloud } = shelf;
  const { value: probes, reload: reloadPrograms } = programs;
  const cloud = value?.items;

  const reload = useCallback(
    () => Promise.all([reloadCloud(), reloadPrograms()]),
    [reloadCloud, reloadPrograms],
  );

  useEffect(() => {
    // Much is done in the browser or a terminal, from where the user comes back.
    window.addEventListener("focus", reload);
    return () => window.removeEventListener("focus", reload);
  }, [reload]);

  useEffect(
    () =>
      showShelf(({ type }) =>
        type === "install-wecom" || type === "auth-wecom" ? reload() : reloadCloud(),
      ),
    [reload, reloadCloud],
  );

  return {
    ...shelf,
    reload,
    installed: useMemo(() => buildInstalledPluginItems(cloud ?? [], probes), [cloud, probes]),
    market: useMemo(() => buildMarketPluginItems(cloud ?? [], probes), [cloud, probes]),
    agents: value?.agents ?? noAgents,
    runAction,
    actionError: error,
    isBusy: (item: PluginShelfItem) =>
      isPluginShelfItemBusy(item, (key) => running.some(({ busyKey }) => busyKey === key)),
  };
}

const noAgents: { id: string; name: string }[] = [];

export type PluginShelfState = ReturnType<typeof usePluginShelf>;
