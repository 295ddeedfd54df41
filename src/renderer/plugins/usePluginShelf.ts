import { useEffect, useEffectEvent, useMemo } from "react";
import { listOfficialTemplates } from "@/renderer/client/agents/agents";
import { listMcpConnections, listOrganizationAgents } from "@/renderer/client/chats/agentBootstrap";
import { listConnectorCredentials } from "@/renderer/client/connectorCredentials";
import { DesktopHttpError } from "@/renderer/client/http";
import { together, useLoaded, useRenewed } from "@/renderer/client/loading";
import {
  fetchMarketCatalog,
  listPluginShelfSkillInstallations,
} from "@/renderer/client/pluginMarket";
import { useLocale } from "@/renderer/i18n/locale";
import { shelfItems } from "./shelf";
import { isPluginShelfItemBusy } from "./shelfActions";
import {
  buildInstalledPluginItems,
  buildMarketPluginItems,
  type PluginShelfItem,
  WECOM,
} from "./shelfItems";
import { runAction, shelfOrders, showShelf } from "./shelfOrders";

/** An organisation may have none, and may show them to its administrators alone. */
const listBots = () =>
  listConnectorCredentials(WECOM).catch((error) => {
    if (error instanceof DesktopHttpError && [403, 404].includes(error.status)) return [];
    throw error;
  });

/** What this computer has of command-line plugins. */
const listPrograms = async () => (await window.api?.cliPlugins.list().catch(() => [])) ?? [];

/** Much is done in the browser or a terminal, from where the user comes back. */
function useShelfList<List>(name: string, list: () => Promise<List>) {
  return useRenewed(useLoaded(name, list, useLocale().locale));
}

/**
 * The organisation's shelf as a screen shows and changes it. The programs on this computer take
 * long to look up; what the service has does not wait for them.
 */
export function usePluginShelf() {
  const templates = useShelfList("templates", listOfficialTemplates);
  const packs = useShelfList("packs", listPluginShelfSkillInstallations);
  const catalog = useShelfList("catalog", fetchMarketCatalog);
  const connections = useShelfList("connections", listMcpConnections);
  const agents = useShelfList("agents", listOrganizationAgents);
  const bots = useShelfList("bots", listBots);
  const programs = useShelfList("programs", listPrograms);
  const { running, error } = shelfOrders.use();

  const lists = [templates, packs, catalog, connections, agents, bots];
  const all = together(...lists);
  // The first tiles come together, and so none of them moves.
  const isComplete = lists.every(({ value, error }) => value !== undefined || error !== undefined);
  const first = { ...all, value: undefined, error: undefined };
  const from = (...some: Parameters<typeof together>) => (isComplete ? together(...some) : first);

  const cloud = useMemo(() => {
    if (!isComplete) return [];
    return shelfItems({
      templates: templates.value,
      packs: packs.value,
      catalog: catalog.value,
      connections: connections.value,
      agents: agents.value,
      bots: bots.value,
    });
  }, [
    isComplete,
    templates.value,
    packs.value,
    catalog.value,
    connections.value,
    agents.value,
    bots.value,
  ]);

  const renew = useEffectEvent(async (withPrograms: boolean) => {
    await Promise.all([all.reload(), withPrograms && programs.reload()]);
  });
  useEffect(
    () => showShelf(({ type }) => renew(type === "install-wecom" || type === "auth-wecom")),
    [],
  );

  return {
    loading: all.loading,
    reload: () => Promise.all([all.reload(), programs.reload()]),
    /** How the lists stand that each section of the shelf comes from. */
    sections: {
      workers: from(agents),
      skills: from(packs),
      connections: from(connections, bots),
      market: from(templates, catalog),
    },
    installed: useMemo(
      () => buildInstalledPluginItems(cloud, programs.value),
      [cloud, programs.value],
    ),
    market: useMemo(() => buildMarketPluginItems(cloud, programs.value), [cloud, programs.value]),
    /** These are missing while nobody knows them. */
    agents: agents.value,
    packs: packs.value,
    runAction,
    actionError: error,
    isBusy: (item: PluginShelfItem) =>
      isPluginShelfItemBusy(item, (key) =>
        running.some(({ busyKey, waitsForUser }) => busyKey === key && !waitsForUser),
      ),
  };
}

export type PluginShelfState = ReturnType<typeof usePluginShelf>;
