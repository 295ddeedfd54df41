import { useEffect, useState } from "react";
import type { DesktopMcpServerStatus, DesktopMcpStatus } from "@/bridge/desktopMcp";
import { formatApiError } from "@/renderer/client/errors";
import { useLoaded } from "@/renderer/client/loading";
import { useLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Button } from "@/renderer/kit/Button";
import { SettingsError, SettingsGroup, SettingsRow, SettingsState } from "./SettingsGroup";

const getUnusedMessages = messageTable(
  {
    address: "不支持用 url 连接的服务器",
    name: "名称里要有英文字母或数字",
    command: "缺少 command",
  },
  {
    address: "Servers that are reached by url are not supported",
    name: "The name needs a letter from A to Z or a digit",
    command: "It has no command",
  },
);

function ServerRow({ server }: { server: DesktopMcpServerStatus }) {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const labels: Record<DesktopMcpServerStatus["status"], string> = {
    connected: text.settingsMcpServerConnected,
    starting: text.settingsMcpServerStarting,
    error: text.settingsMcpServerError,
    disconnected: text.settingsMcpServerDisconnected,
  };
  const { id, status, toolCount, unused } = server;
  const error = unused ? getUnusedMessages(locale)[unused] : server.error;
  return (
    <li className="flex flex-wrap gap-x-3">
      <b className="wrap-anywhere font-medium">{id}</b>
      <span className={status === "error" ? "text-destructive" : "text-muted-foreground"}>
        {labels[status]}
      </span>
      {status === "connected" && (
        <span className="text-muted-foreground tabular-nums">
          {formatDesktopPagesMessage(text.settingsMcpToolsCount, { n: toolCount })}
        </span>
      )}
      {error && (
        <span className="wrap-anywhere min-w-0 whitespace-pre-wrap text-destructive">{error}</span>
      )}
    </li>
  );
}

/** The MCP servers that the host runs on this computer. */
export function DesktopMcpSettings() {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const shellText = getDesktopShellMessages(locale);
  const host = window.api?.desktopMcp;
  /** How often the user has had the servers started anew. */
  const [restarts, setRestarts] = useState(0);
  const status = useLoaded<DesktopMcpStatus | undefined>(
    "mcp-servers",
    async () => {
      if (restarts > 0) return host?.reload();
      await host?.ensureConfig();
      return host?.getStatus();
    },
    String(restarts),
  );
  const { put } = status;
  useEffect(() => host?.onStatus((news) => put(() => news)), [host, put]);
  const restarting = restarts > 0 && status.loading;
  const servers = status.value?.servers ?? [];
  const ready = status.value?.ready || servers.some((server) => server.status === "connected");

  return (
    <SettingsGroup title={text.settingsMcpTitle}>
      <SettingsRow label={shellText.settingsStatus}>
        <SettingsState online={Boolean(ready)} title={status.value?.configPath}>
          {ready ? text.settingsMcpHostReady : text.settingsMcpHostIdle}
        </SettingsState>
      </SettingsRow>
      {servers.length > 0 && (
        <SettingsRow label={text.settingsMcpStatus} wrap>
          <ul className="flex flex-col gap-1.5">
            {servers.map((server) => (
              <ServerRow key={server.id} server={server} />
            ))}
          </ul>
        </SettingsRow>
      )}
      <SettingsRow label={shellText.settingsActions}>
        <Button
          variant="outline"
          size="sm"
          disabled={restarting}
          onClick={() => setRestarts(restarts + 1)}
        >
          {restarting ? text.settingsMcpReloading : text.settingsMcpReload}
        </Button>
        <Button variant="outline" size="sm" onClick={() => void host?.openConfigDir()}>
          {text.settingsMcpOpenConfigDir}
        </Button>
      </SettingsRow>
      {status.error !== undefined && (
        <SettingsRow label={shellText.requestFailed} wrap>
          <SettingsError>{formatApiError(status.error, locale)}</SettingsError>
        </SettingsRow>
      )}
    </SettingsGroup>
  );
}
