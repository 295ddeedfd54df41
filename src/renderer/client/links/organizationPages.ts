import { servicePath } from "../servicePaths";

// Pages of the web application on which an organisation keeps its agents and what they work with.

export const ORG_ROOT = "/org";
export const ORG_MARKET_PATH = `${ORG_ROOT}/market`;
export const ORG_CONNECTIONS_PATH = `${ORG_ROOT}/connections`;
export const ORG_SKILLS_PATH = `${ORG_ROOT}/skills`;
export const ORG_WORKERS_PATH = `${ORG_ROOT}/workers`;

export const orgSkillPackPath = (slug: string) => ORG_SKILLS_PATH + servicePath`/${slug}`;
export const orgWorkerProfilePath = (id: string) => ORG_WORKERS_PATH + servicePath`/${id}`;
export const orgWorkerEditPath = (id: string) => `${orgWorkerProfilePath(id)}/edit`;
