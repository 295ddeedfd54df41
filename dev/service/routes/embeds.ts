import { type Base, bodyOf, type Call, recordOf, refusal, requireEditor } from "../call";
import type { Embed } from "../store/agents";
import { newId, select, store } from "../store/store";

interface SavedEmbed extends Omit<Embed, "origins"> {
  origins: string[];
}

/** The chat windows with which an agent appears on other websites. */
export function serveEmbeds(web: Base): void {
  const embeds = "/api/admin/agent-embeds";

  web.get(embeds, (call) => {
    const { id } = recordOf(call, store.agent, call.req.query("agentId"));
    const own = select(store.embed, ({ agentId }) => agentId === id);
    return call.json({ embeds: own.map(embedReply) });
  });

  web.post(embeds, async (call) => {
    requireEditor(call);
    const { name, agentId, welcomeMessage, origins = [] } = await bodyOf<SavedEmbed>(call);
    if (!name?.trim()) throw refusal(400, "名称不能为空");
    const embed: Embed = {
      id: newId("emb"),
      agentId: recordOf(call, store.agent, agentId).id,
      name,
      status: "DRAFT",
      welcomeMessage: welcomeMessage || null,
      origins: origins.map((origin) => ({ origin })),
      theme: null,
      visitorSessions: 0,
    };
    store.embed.set(embed.id, embed);
    return call.json({ embed: embedReply(embed) });
  });

  web.put(`${embeds}/:id`, async (call) => {
    const embed = embedOf(call);
    const { status, name, welcomeMessage, origins, theme } = await bodyOf<SavedEmbed>(call);
    if (theme && !/^#([0-9a-f]{3}|[0-9a-f]{6})$/i.test(theme.accentColor)) {
      throw refusal(400, "accentColor 须为 #RGB 或 #RRGGBB");
    }
    embed.status = status ?? embed.status;
    embed.name = name ?? embed.name;
    if (welcomeMessage !== undefined) embed.welcomeMessage = welcomeMessage || null;
    if (origins) embed.origins = origins.map((origin) => ({ origin }));
    if (theme !== undefined) embed.theme = theme;
    return call.json({ embed: embedReply(embed) });
  });

  web.delete(`${embeds}/:id`, (call) => {
    store.embed.delete(embedOf(call).id);
    return call.json({});
  });
}

function embedOf(call: Call): Embed {
  const embed = store.embed.get(call.req.param("id") ?? "");
  if (!embed) throw refusal(404, "嵌入窗口不存在");
  recordOf(call, store.agent, embed.agentId);
  requireEditor(call);
  return embed;
}

function embedReply({ visitorSessions, ...embed }: Embed) {
  return {
    ...embed,
    snippet: `<script src="https://app.qingyu.example/embed.js" data-embed="${embed.id}" async></script>`,
    _count: { visitorSessions },
  };
}
