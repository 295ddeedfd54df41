import {
  installAgentBuiltinSkillPack,
  listAgentBuiltinSkillPacks,
  uninstallAgentBuiltinSkillPack,
} from "@/renderer/client/agents/agentSkillPacks";
import {
  attachMcpConnection,
  disableRuntimeAgentSkill,
  enableRuntimeAgentSkill,
  getAgentMcpConnections,
} from "@/renderer/client/agents/agents";
import {
  checkConnectorCredential,
  getConnectorCredential,
  putConnectorCredentialGrant,
  revokeConnectorCredentialGrant,
} from "@/renderer/client/connectorCredentials";
import { DesktopHttpError } from "@/renderer/client/http";
import { installPluginShelfSkill } from "@/renderer/client/pluginMarket";
import { recordsOf } from "@/renderer/client/serviceRecords";
import { createNotice } from "@/renderer/kit/notice";
import type { PluginShelfAgent } from "./shelf";
import { keyOfItem, type PluginShelfItem, WECOM } from "./shelfItems";

/** Whether an agent may use an item. */
interface CapabilityAgentBinding extends PluginShelfAgent {
  attached: boolean;
}

/** Reads which of the agents may use the item; fails when it can't be told of one of them. */
export async function loadCapabilityAgentBindings(
  item: PluginShelfItem,
  agents: PluginShelfAgent[],
): Promise<CapabilityAgentBinding[]> {
  if (agents.length === 0) return [];
  const isAttached = await attachmentsOf(item);
  return Promise.all(
    agents.map(async (agent) => ({ ...agent, attached: await isAttached(agent) })),
  );
}

/** An account of an outside service knows its agents; of all else, the agents know. */
async function attachmentsOf(
  item: PluginShelfItem,
): Promise<(agent: PluginShelfAgent) => boolean | Promise<boolean>> {
  const { connectionId, credential, slug } = item;
  if (credential) {
    const { grants } = await checkConnectorCredential(credential.id);
    const granted = recordsOf(grants).filter(({ status }) => status === "ACTIVE");
    return ({ id }) => granted.some(({ agentId }) => agentId === id);
  }
  if (connectionId) {
    return async ({ id }) => (await getAgentMcpConnections(id)).includes(connectionId);
  }
  return async ({ id }) =>
    (await listAgentBuiltinSkillPacks(id)).some((pack) => pack.slug === slug && pack.installed);
}

const changes = createNotice<[itemKey: string]>();

/** Tells which item's agents have been changed; the user may have opened it anew meanwhile. */
export const subscribeAgentBindings = changes.subscribe;

/** Lets an agent use the item, or no longer. What fails in the middle leaves the steps before it. */
export const setCapabilityAgentBinding = (...change: Parameters<typeof changeBinding>) =>
  changeBinding(...change).finally(() => changes.raise(keyOfItem(change[0])));

async function changeBinding(
  { connectionId, credential, slug }: PluginShelfItem,
  agentId: string,
  attached: boolean,
): Promise<unknown> {
  if (credential) {
    return attached
      ? grantCredential(credential.id, agentId)
      : withdrawCredential(credential.id, agentId);
  }
  if (connectionId) {
    return attachMcpConnection(agentId, { connectionId, attached });
  }
  const change = attached ? installAgentBuiltinSkillPack : uninstallAgentBuiltinSkillPack;
  return change(agentId, slug);
}

async function grantCredential(id: string, agentId: string) {
  const { materials } = await getConnectorCredential(id);
  const capabilityKeys = materials.map(({ capabilityKey }) => capabilityKey);
  await putConnectorCredentialGrant(id, { agentId, capabilityKeys });
  const enable = () => enableRuntimeAgentSkill(agentId, WECOM);
  await enable().catch(async (error) => {
    if (!(error instanceof DesktopHttpError) || error.status !== 404) throw error;
    // The organisation may have removed the skill that goes with the connection.
    await installPluginShelfSkill(WECOM);
    await enable();
  });
}

async function withdrawCredential(id: string, agentId: string) {
  await revokeConnectorCredentialGrant(id, agentId);
  await disableRuntimeAgentSkill(agentId, WECOM);
}
