import type { ServiceCredentials } from "./http";
import { fetchApiJson, sendJson } from "./requests";
import { servicePath } from "./servicePaths";

/** How the organisation reaches one account of an outside service, such as a WeCom bot. */
export interface ConnectorCredential {
  id: string;
  label: string;
  /** One for each area that the account may be used for; "ACTIVE" when it can be. */
  materials: { capabilityKey: string; status: string; expiresAt?: string | null }[];
  /** "CONNECTED", "ERROR", or anything else while it connects. */
  connectionStatus?: string | null;
  /** The agent that answers the messages which come in. */
  inboundAgentId?: string | null;
}

interface NewCredential {
  source: "QR";
  botId: string;
  botSecret: string;
  idempotencyKey: string;
}

const connectorPath = (key: string) => servicePath`/v1/org/connectors/${key}`;
const credentialPath = (id: string) => servicePath`/v1/org/connector-credentials/${id}`;

export function installConnector(apiBaseUrl: string, key: string, credentials: ServiceCredentials) {
  return sendJson("POST", apiBaseUrl, `${connectorPath(key)}/install`, credentials, {});
}

export async function listConnectorCredentials(
  apiBaseUrl: string,
  key: string,
  credentials: ServiceCredentials,
) {
  const path = `${connectorPath(key)}/credentials`;
  const reply = await fetchApiJson<{ credentials: unknown }>(apiBaseUrl, path, credentials);
  return reply.credentials;
}

export function createConnectorCredential(
  apiBaseUrl: string,
  key: string,
  credential: NewCredential,
  credentials: ServiceCredentials,
) {
  const path = `${connectorPath(key)}/credentials`;
  return sendJson("POST", apiBaseUrl, path, credentials, credential);
}

export function getConnectorCredential(
  apiBaseUrl: string,
  id: string,
  credentials: ServiceCredentials,
) {
  return fetchApiJson<ConnectorCredential>(apiBaseUrl, credentialPath(id), credentials);
}

/** Which agents may use the account: "ACTIVE" for those that may. */
export function checkConnectorCredential(
  apiBaseUrl: string,
  id: string,
  credentials: ServiceCredentials,
) {
  const path = `${credentialPath(id)}/check`;
  return sendJson<{ grants: unknown }>("POST", apiBaseUrl, path, credentials, {});
}

/** Stores the address by which one area is reached; it holds a key. */
export function putConnectorCredentialMaterial(
  apiBaseUrl: string,
  id: string,
  material: { capabilityKey: string; url: string },
  credentials: ServiceCredentials,
) {
  return sendJson("POST", apiBaseUrl, `${credentialPath(id)}/materials`, credentials, material);
}

export function putConnectorCredentialGrant(
  apiBaseUrl: string,
  id: string,
  grant: { agentId: string; capabilityKeys: string[] },
  credentials: ServiceCredentials,
) {
  return sendJson("PUT", apiBaseUrl, `${credentialPath(id)}/grants`, credentials, grant);
}

export function revokeConnectorCredentialGrant(
  apiBaseUrl: string,
  id: string,
  agentId: string,
  credentials: ServiceCredentials,
) {
  const path = credentialPath(id) + servicePath`/grants/${agentId}`;
  return sendJson("DELETE", apiBaseUrl, path, credentials);
}

export function putConnectorInboundRoute(
  apiBaseUrl: string,
  id: string,
  agentId: string | null,
  credentials: ServiceCredentials,
) {
  const path = `${credentialPath(id)}/inbound-route`;
  return sendJson("PUT", apiBaseUrl, path, credentials, { agentId });
}
