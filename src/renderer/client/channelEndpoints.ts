import { api } from "./requests";
import { servicePath } from "./servicePaths";

// The accounts by which messages reach the organisation. Each has one agent that answers.

const ENDPOINTS_PATH = "/v1/org/connections/channel-endpoints";
const endpointPath = (idOrKey: string) => ENDPOINTS_PATH + servicePath`/${idOrKey}`;
const bindingPath = (endpointId: string) => `${endpointPath(endpointId)}/agent-binding`;

export const listCatalogChannelEndpoints = () => api.get(ENDPOINTS_PATH);

/** Adds one of the market, by its key there. */
export const installCatalogChannelEndpoint = (key: string, settings?: object) =>
  api.post(endpointPath(key), settings);

export const deleteCatalogChannelEndpoint = (endpointId: string) =>
  api.delete(endpointPath(endpointId));

export const getChannelEndpointAgentBinding = (endpointId: string) =>
  api.get<{ agentId?: string | null }>(bindingPath(endpointId));

/** Whoever answered before does so no longer. */
export const putChannelEndpointAgentBinding = (endpointId: string, agentId: string | null) =>
  api.put(bindingPath(endpointId), { agentId });
