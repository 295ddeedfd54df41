import { shell } from "electron";
import { operations } from "@/bridge/contract";
import { handle } from "../../bridge";
import { requireCliPlugin } from "./catalog";
import { installCliPlugin, openCliPluginAuthentication } from "./setup";
import { listCliPlugins } from "./status";
import { createWecomBotByQr } from "./wecomBot";

/** Lets the page find, install and sign in to the command-line plugins. */
export function registerCliPluginIpc(): void {
  const { cliPlugins } = operations;
  handle(cliPlugins.list, listCliPlugins);
  handle(cliPlugins.install, installCliPlugin);
  handle(cliPlugins.openAuthentication, openCliPluginAuthentication);
  handle(cliPlugins.createWecomBotByQr, (slug = "wecom") => {
    requireCliPlugin(slug);
    return createWecomBotByQr((url) => shell.openExternal(url));
  });
}
