import type { CliPluginAuthenticationMethod } from "@/bridge/cliPlugins";

interface CliPlugin {
  displayName: string;
  /** The program's name, as it is found in the search path. */
  binary: string;
  detectArgv: string[];
  authStatusArgv: string[];
  authArgv: Map<CliPluginAuthenticationMethod, string[]>;
  /** The whole command that installs the program. */
  installArgv: [program: string, ...args: string[]];
}

/** The programs of others that agents may run, whatever else is installed. */
export const CLI_PLUGIN_CATALOG = new Map<string, CliPlugin>([
  [
    "wecom",
    {
      displayName: "企业微信",
      binary: "wecom-cli",
      detectArgv: ["--version"],
      authStatusArgv: ["auth", "show", "--status"],
      authArgv: new Map([
        ["qr", ["auth", "init", "--noninteractive"]],
        ["manual", ["auth", "init", "--manual"]],
      ]),
      installArgv: ["npm", "install", "-g", "@wecom/cli"],
    },
  ],
]);

export function requireCliPlugin(slug: string): CliPlugin {
  const plugin = CLI_PLUGIN_CATALOG.get(slug);
  if (!plugin) throw new Error(`Unknown CLI plugin: ${slug}`);
  return plugin;
}

export const pluginDisplayName = (slug = ""): string | undefined =>
  CLI_PLUGIN_CATALOG.get(slug)?.displayName;
