import type { LocalCliProvider } from "@/bridge/localCli";
import type { ServiceCredentials } from "./http";
import { BUILTIN_AGENT_ICONS_DIR } from "./pictures/builtinAgents";
import { fetchWebAuthJson, sendJson } from "./requests";
import { servicePath } from "./servicePaths";

/** An agent of the organisation that stands for a coding agent in a folder of one computer. */
export interface LocalCliConnector {
  id: string;
  name: string;
  avatarUrl?: string | null;
  isEnabled: boolean;
  localCli?: { provider: LocalCliProvider; workspaceRoot: string };
}

const providerIcons: Record<string, string | undefined> = {
  claude: "claude-code.png",
  codex: "codex.svg",
  cursor: "cursor.png",
} satisfies Record<LocalCliProvider, string>;

export function defaultLocalCliProviderAvatarUrl(provider: string) {
  const icon = providerIcons[provider];
  return icon ? `${BUILTIN_AGENT_ICONS_DIR}/${icon}` : null;
}

export function resolveLocalCliConnectorAvatarUrl(connector: {
  avatarUrl?: string | null;
  provider: string;
}) {
  return connector.avatarUrl?.trim() || defaultLocalCliProviderAvatarUrl(connector.provider);
}

const CONNECTORS = "/api/agents/local-cli-connectors";

export async function listLocalCliConnectors(
  webBaseUrl: string,
  hostId: string,
  credentials: ServiceCredentials,
) {
  const path = `${CONNECTORS}?hostId=${encodeURIComponent(hostId)}`;
  const reply = await fetchWebAuthJson<{ connectors: LocalCliConnector[] }>(
    webBaseUrl,
    path,
    credentials,
  );
  return reply.connectors;
}

interface ConnectorReply {
  agent: LocalCliConnector;
}

export async function createLocalCliConnector(
  webBaseUrl: string,
  connector: {
    provider: LocalCliProvider;
    hostId: string;
    workspaceRoot: string;
    name: string;
    avatarUrl?: string;
  },
  credentials: ServiceCredentials,
) {
  const reply = await sendJson<ConnectorReply>(
    "POST",
    webBaseUrl,
    CONNECTORS,
    credentials,
    connector,
  );
  return reply.agent;
}

export async function updateLocalCliConnector(
  webBaseUrl: string,
  id: string,
  change: { name: string } | { workspaceRoot: string },
  credentials: ServiceCredentials,
) {
  const path = servicePath`/api/agents/local-cli-connectors/${id}`;
  const reply = await sendJson<ConnectorReply>("PATCH", webBaseUrl, path, credentials, change);
  return reply.agent;
}

export async function deleteLocalCliConnector(
  webBaseUrl: string,
  id: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/api/agents/local-cli-connectors/${id}`;
  await sendJson("DELETE", webBaseUrl, path, credentials);
}
