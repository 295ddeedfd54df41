import type { LocalCliProvider } from "@/bridge/localCli";
import { web } from "../requests";
import { servicePath } from "../servicePaths";
import { replyRecords } from "../serviceRecords";

/** An agent of the organisation that stands for a coding agent in a folder of one computer. */
export interface LocalCliConnector {
  id: string;
  name: string;
  avatarUrl?: string | null;
  isEnabled: boolean;
  localCli?: { provider: LocalCliProvider; workspaceRoot: string };
}

const CONNECTORS = "/api/agents/local-cli-connectors";

export async function listLocalCliConnectors(hostId: string) {
  const path = `${CONNECTORS}?hostId=${encodeURIComponent(hostId)}`;
  return replyRecords<LocalCliConnector>(await web.get(path), "connectors");
}

interface ConnectorReply {
  agent: LocalCliConnector;
}

export async function createLocalCliConnector(connector: {
  provider: LocalCliProvider;
  hostId: string;
  workspaceRoot: string;
  name: string;
  avatarUrl?: string;
}) {
  const reply = await web.post<ConnectorReply>(CONNECTORS, connector);
  return reply.agent;
}

export async function updateLocalCliConnector(
  id: string,
  change: { name: string } | { workspaceRoot: string },
) {
  const path = servicePath`/api/agents/local-cli-connectors/${id}`;
  const reply = await web.patch<ConnectorReply>(path, change);
  return reply.agent;
}

export async function deleteLocalCliConnector(id: string) {
  const path = servicePath`/api/agents/local-cli-connectors/${id}`;
  await web.delete(path);
}
