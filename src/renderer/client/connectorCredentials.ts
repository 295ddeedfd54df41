import { api } from "./requests";
import { servicePath } from "./servicePaths";
import {
  type FieldsOf,
  listReader,
  readFields,
  readRows,
  replyRecord,
  strOrNull,
  textOf,
} from "./serviceRecords";

const credentialFields = {
  id: textOf,
  label: textOf,
  /** One for each area that the account may be used for; "ACTIVE" when it can be. */
  materials: listReader({ capabilityKey: textOf, status: textOf, expiresAt: strOrNull }),
  /** "CONNECTED", "ERROR", or anything else while it connects. */
  connectionStatus: strOrNull,
  /** The agent that answers the messages which come in. */
  inboundAgentId: strOrNull,
};

/** How the organisation reaches one account of an outside service, such as a WeCom bot. */
export type ConnectorCredential = FieldsOf<typeof credentialFields>;

interface NewCredential {
  /** Whether the bot was made by scanning a code, or is typed in by hand. */
  source: "QR" | "MANUAL";
  botId: string;
  botSecret: string;
  idempotencyKey?: string;
}

const connectorPath = (key: string) => servicePath`/v1/org/connectors/${key}`;
const credentialPath = (id: string) => servicePath`/v1/org/connector-credentials/${id}`;

export function installConnector(key: string) {
  return api.post(`${connectorPath(key)}/install`, {});
}

export const getConnectorInstallation = (key: string) => api.get(connectorPath(key));

export async function listConnectorCredentials(key: string) {
  const path = `${connectorPath(key)}/credentials`;
  return readRows(await api.get(path), "credentials", credentialFields);
}

export function createConnectorCredential(key: string, credential: NewCredential) {
  const path = `${connectorPath(key)}/credentials`;
  return api.post(path, credential);
}

export async function getConnectorCredential(id: string) {
  return readFields(replyRecord(await api.get(credentialPath(id))), credentialFields);
}

/** Lets nobody use the account any more. */
export function revokeConnectorCredential(id: string) {
  return api.post(`${credentialPath(id)}/revoke`, {});
}

/** Which agents may use the account: "ACTIVE" for those that may. */
export function checkConnectorCredential(id: string) {
  const path = `${credentialPath(id)}/check`;
  return api.post<{ grants: unknown }>(path, {});
}

/** Stores the address by which one area is reached; it holds a key. */
export function putConnectorCredentialMaterial(
  id: string,
  material: { capabilityKey: string; url: string },
) {
  return api.post(`${credentialPath(id)}/materials`, material);
}

/** Stores by what the account sends its messages. */
export function putConnectorMessageCredential(id: string, credential: object) {
  return api.put(`${credentialPath(id)}/message`, credential);
}

export function putConnectorCredentialGrant(
  id: string,
  grant: { agentId: string; capabilityKeys: string[] },
) {
  return api.put(`${credentialPath(id)}/grants`, grant);
}

export function revokeConnectorCredentialGrant(id: string, agentId: string) {
  const path = credentialPath(id) + servicePath`/grants/${agentId}`;
  return api.delete(path);
}

export function putConnectorInboundRoute(id: string, agentId: string | null) {
  const path = `${credentialPath(id)}/inbound-route`;
  return api.put(path, { agentId });
}
