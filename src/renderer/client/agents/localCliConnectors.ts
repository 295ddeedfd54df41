import type { LocalCliProvider } from "@/bridge/localCli";
import { web } from "../requests";
import { servicePath } from "../servicePaths";
import {
  type FieldsOf,
  isTrue,
  readFields,
  readRows,
  recordReader,
  replyRecord,
  strOrNull,
  textOf,
} from "../serviceRecords";

const connectorFields = {
  id: textOf,
  name: textOf,
  avatarUrl: strOrNull,
  isEnabled: isTrue,
  localCli: recordReader({ provider: textOf, workspaceRoot: textOf }),
};

/** An agent of the organisation that stands for a coding agent in a folder of one computer. */
export type LocalCliConnector = FieldsOf<typeof connectorFields>;

const CONNECTORS = "/api/agents/local-cli-connectors";

export async function listLocalCliConnectors(hostId: string) {
  const path = `${CONNECTORS}?hostId=${encodeURIComponent(hostId)}`;
  return readRows(await web.get(path), "connectors", connectorFields);
}

const connectorIn = (reply: unknown) =>
  readFields(replyRecord(replyRecord(reply).agent), connectorFields);

export async function createLocalCliConnector(connector: {
  provider: LocalCliProvider;
  hostId: string;
  workspaceRoot: string;
  name: string;
  avatarUrl?: string;
}) {
  return connectorIn(await web.post(CONNECTORS, connector));
}

export async function updateLocalCliConnector(
  id: string,
  change: { name: string } | { workspaceRoot: string },
) {
  const path = servicePath`/api/agents/local-cli-connectors/${id}`;
  return connectorIn(await web.patch(path, change));
}

export async function deleteLocalCliConnector(id: string) {
  const path = servicePath`/api/agents/local-cli-connectors/${id}`;
  await web.delete(path);
}
