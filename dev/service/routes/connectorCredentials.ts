import { type Base, bodyOf, type Call, recordOf, refusal, requireEditor } from "../call";
import type { ConnectorCredential } from "../store/plugins";
import { newId, select, store } from "../store/store";

const SEVEN_DAYS = 7 * 86_400_000;

/** Bots of an outside connector. Their secrets and material addresses are never kept. */
export function serveConnectorCredentials(runtime: Base): void {
  runtime.post("/v1/org/connectors/:key/install", (call) => {
    requireEditor(call);
    return call.json({});
  });

  const credentials = "/v1/org/connectors/:key/credentials";

  runtime.get(credentials, (call) => {
    const found = select(
      store.connectorCredential,
      ({ organizationId, connectorKey }) =>
        organizationId === call.get("organization").id && connectorKey === call.req.param("key"),
    );
    return call.json({ credentials: found.map(credentialReply) });
  });

  runtime.post(credentials, async (call) => {
    requireEditor(call);
    const { botId, botSecret } = await bodyOf<{ botId: string; botSecret: string }>(call);
    if (!botId || !botSecret) throw refusal(400, "请填写 Bot ID 和 Secret");
    const id = newId("crd");
    store.connectorCredential.set(id, {
      id,
      organizationId: call.get("organization").id,
      connectorKey: call.req.param("key"),
      label: `机器人 ${botId.slice(-4)}`,
      status: "ACTIVE",
      materials: [],
      connectionStatus: "CONNECTED",
      inboundAgentId: null,
      grants: [],
    });
    return call.json({ id });
  });

  const credential = "/v1/org/connector-credentials/:id";

  runtime.get(credential, (call) => call.json(credentialReply(credentialOf(call))));

  runtime.post(`${credential}/check`, (call) =>
    call.json({
      grants: credentialOf(call).grants.map(({ agentId, status }) => ({ agentId, status })),
    }),
  );

  runtime.post(`${credential}/materials`, async (call) => {
    const found = credentialOf(call);
    requireEditor(call);
    const { capabilityKey } = await bodyOf<{ capabilityKey: string; url: string }>(call);
    if (!capabilityKey) throw refusal(400, "请选择能力");
    found.materials = [
      ...found.materials.filter((material) => material.capabilityKey !== capabilityKey),
      {
        capabilityKey,
        status: "ACTIVE",
        expiresAt: new Date(Date.now() + SEVEN_DAYS).toISOString(),
      },
    ];
    return call.json({});
  });

  runtime.put(`${credential}/grants`, async (call) => {
    const { agentId, capabilityKeys = [] } = await bodyOf<{
      agentId: string;
      capabilityKeys: string[];
    }>(call);
    const agent = recordOf(call, store.agent, agentId);
    withdrawGrant(call, agent.id).grants.push({
      agentId: agent.id,
      capabilityKeys,
      status: "ACTIVE",
    });
    return call.json({});
  });

  runtime.delete(`${credential}/grants/:agentId`, (call) => {
    withdrawGrant(call, call.req.param("agentId"));
    return call.json({});
  });

  runtime.put(`${credential}/inbound-route`, async (call) => {
    const found = credentialOf(call);
    requireEditor(call);
    const { agentId = null } = await bodyOf<{ agentId: string | null }>(call);
    found.inboundAgentId = agentId && recordOf(call, store.agent, agentId).id;
    return call.json({});
  });
}

function credentialOf(call: Call): ConnectorCredential {
  return recordOf(call, store.connectorCredential, call.req.param("id"));
}

function withdrawGrant(call: Call, agentId: string): ConnectorCredential {
  const credential = credentialOf(call);
  requireEditor(call);
  credential.grants = credential.grants.filter((grant) => grant.agentId !== agentId);
  return credential;
}

function credentialReply({ organizationId, connectorKey, ...credential }: ConnectorCredential) {
  return credential;
}
