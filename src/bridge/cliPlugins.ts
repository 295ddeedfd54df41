export interface CliPluginStatus {
  slug: string;
  version: string | null;
  readiness: "not_installed" | "not_authenticated" | "ready";
}

export interface CliPluginInstallResult {
  ok: boolean;
  error?: string;
  /** The command line that was run, for the user to run by hand. */
  command: string;
}

export type CliPluginAuthenticationMethod = "qr" | "manual";

export interface WecomBotQrResult {
  botId: string;
  botSecret: string;
}
