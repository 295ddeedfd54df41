// Pages of the web application on which an organisation keeps what its agents work with.

export const ORG_MARKET_PATH = "/org/market";
export const ORG_CONNECTIONS_PATH = "/org/connections";
export const ORG_SKILLS_PATH = "/org/skills";
