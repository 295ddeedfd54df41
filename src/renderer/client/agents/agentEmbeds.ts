import { web } from "../requests";
import { servicePath, withQuery } from "../servicePaths";
import {
  numberOrNull,
  readFields,
  recordOrNull,
  recordsOf,
  replyRecord,
  type ServiceRecord,
  strOrNull,
  textOf,
} from "../serviceRecords";

const embedFields = {
  id: textOf,
  /** The title of the visitors' page. */
  name: textOf,
  status: textOf,
  welcomeMessage: strOrNull,
  /** The sites that may show it. */
  origins: (value: unknown) => recordsOf(value).map(({ origin }) => textOf(origin)),
  /** In any of the forms that were ever stored. */
  theme: (value: unknown) => value,
  /** What the owner of a site puts into a page. */
  snippet: textOf,
};

const readEmbed = (record: ServiceRecord) => ({
  ...readFields(record, embedFields),
  visitorSessions: numberOrNull(recordOrNull(record._count)?.visitorSessions) ?? 0,
});

/** A chat with an agent on somebody's web site. */
export type AgentWebEmbed = ReturnType<typeof readEmbed>;

interface EmbedChange {
  name?: string;
  status?: "ENABLED" | "DISABLED";
  welcomeMessage?: string;
  origins?: string[];
  theme?: object;
}

const EMBEDS = "/api/admin/agent-embeds";
const embedIn = (reply: unknown) => readEmbed(replyRecord(replyRecord(reply).embed));

export async function listAgentEmbeds(agentId: string) {
  const reply = await web.get(withQuery(EMBEDS, { agentId }));
  return recordsOf(replyRecord(reply).embeds).map(readEmbed);
}

/** Nobody sees it before it is switched on. */
export async function createAgentEmbed(
  agentId: string,
  fields: Required<Pick<EmbedChange, "name" | "welcomeMessage" | "origins">>,
) {
  const body = { ...fields, agentId, status: "DRAFT" };
  return embedIn(await web.post(EMBEDS, body));
}

const embedPath = (id: string) => servicePath`/api/admin/agent-embeds/${id}`;

export async function updateAgentEmbed(id: string, change: EmbedChange) {
  return embedIn(await web.put(embedPath(id), change));
}

export function deleteAgentEmbed(id: string) {
  return web.delete(embedPath(id));
}
