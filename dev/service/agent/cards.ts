import { createDocument, createEvent } from "../creations";
import { notify } from "../notices";
import { pageOf } from "../paging";
import type { TimelineEvent } from "../store/events";
import { newId, select, store } from "../store/store";
import { connectionDraft, cursorSteps, revisionOf } from "./cardContents";
import type { Turn } from "./turns";
import { callServiceTool, pause, say, showCard, step } from "./voice";

/** Each shows one card and puts behind it whatever the card asks about. */
const cards: Record<string, (turn: Turn, text: string) => Promise<void>> = {
  event: (turn) =>
    step(turn, async () => {
      const [event] = newestEvents(turn, 1);
      const eventUrl = `/events/${event?.slug}`;
      const payload = { title: event?.title, eventUrl, type: event?.platformTypeSlug };
      await say(turn, `这是最新的一条动态：\n\n${fence("zavik-event", payload)}`);
      showCard(turn, "zavik-event", `event:${eventUrl}`, payload);
    }),

  propose: (turn) =>
    saysFence(turn, "要不要把刚才的结论发到动态里？", "zavik-timeline-event-proposal", {
      title: "离线草稿先修，托盘图标其次",
      summary: "按受影响的用户和修复时间排出的顺序。",
      body: "离线草稿影响 36 位经常断网的用户，一天能修完；托盘图标半天。",
      projectSlug: "aurora",
      proposalId: newId("prp"),
      agentName: agentName(turn),
    }),

  record: (turn) =>
    saysFence(turn, "已经替你记到动态里，不需要可以撤回。", "zavik-timeline-event-recorded", {
      title: "今天确认了修复顺序",
      summary: "先离线草稿，后托盘图标。",
      proposalId: newId("prp"),
      agentName: agentName(turn),
    }),

  project: async (turn) => {
    const proposal = { name: "客服答案助手", slug: `answer-desk-${newId("")}` };
    const { requestId } = await callServiceTool(
      turn,
      "projects_propose_or_create",
      proposal,
      () => {
        const id = newId("prq");
        store.projectRequest.set(id, {
          id,
          organizationId: turn.session.organizationId,
          proposedName: proposal.name,
          proposedSlug: proposal.slug,
          description: "通话中三秒内递上正确答案",
          status: "PENDING",
          project: null,
        });
        return { requestId: id };
      },
    );
    const payload = {
      requestId,
      proposedName: proposal.name,
      proposedSlug: proposal.slug,
      description: "通话中三秒内递上正确答案",
    };
    await step(turn, async () => {
      await say(turn, `这件事值得有自己的项目：\n\n${fence("zavik-project-approval", payload)}`);
      showCard(turn, "zavik-project-approval", `project:${requestId}`, payload);
    });
  },

  fake: (turn) =>
    saysFence(turn, "我已经申请了一个新项目。", "zavik-project-approval", {
      requestId: newId("prq"),
      proposedName: "从未提交的项目",
      proposedSlug: "never-requested",
    }),

  mcp: (turn) => {
    const draft = connectionDraft(turn.session);
    store.mcpConnectionDraft.set(draft.id, draft);
    return saysFence(turn, "配置里有两个连接可以添加：", "zavik-mcp-connection-draft", {
      kind: "mcp-connection-draft",
      batchId: draft.id,
      placementDefault: "BIND_AGENT",
      accessSettings: {
        visibilityScope: "ORG",
        discoverability: "ORG_CATALOG",
        credentialMode: "SHARED",
        allowUnattended: false,
        subjectUserIds: [],
        subjectAgentIds: [],
      },
      expiresAt: draft.expiresAt,
      items: draft.items,
    });
  },

  list: (turn) =>
    saysFence(turn, "最近的十条动态：", "zavik-resource-list", {
      kind: "events",
      title: "最近的动态",
      items: newestEvents(turn, 10).map(({ id, title, slug, summary, platformTypeSlug }) => ({
        id,
        label: title,
        href: `/events/${slug}`,
        badge: store.eventType.get(platformTypeSlug ?? "")?.name,
        sublabel: summary ?? undefined,
      })),
    }),

  message: (turn, text) =>
    step(turn, async () => {
      const { organizationId, userId } = turn.session;
      const messagePreview =
        text || "各位好，桌面端 Beta 明天上午十点开放，安装包会发到各位的邮箱。";
      const { id } = createEvent({
        organizationId,
        title: "企业微信群发：Beta 开放通知",
        body: messagePreview,
        platformTypeSlug: "outbound-message-request",
        approvalStatus: "PENDING",
        createdById: userId,
      });
      store.outboundMessage.set(id, {
        id,
        organizationId,
        status: "PENDING",
        text: messagePreview,
      });
      notify({
        organizationId,
        userId,
        type: "APPROVAL_PENDING",
        href: `/agent/${turn.session.id}`,
        actorLabel: agentName(turn),
        summary: "有一条外发消息等待你批准",
        eventId: id,
      });
      await say(turn, "消息写好了，批准之后才会发出：");
      showCard(turn, "zavik-communication-preview", id, { eventId: id, messagePreview });
    }),

  revision: (turn) =>
    step(turn, async () => {
      const [document] = select(
        store.document,
        (row) =>
          row.organizationId === turn.session.organizationId && row.slug === "release-playbook",
      );
      if (!document) return say(turn, "没有找到《桌面端发布手册》。");
      const revision = revisionOf(document);
      await say(turn, `《${document.title}》有 ${revision.hunks.length} 处建议修改：`);
      showCard(turn, "zavik-document-revision", revision.revisionId, revision);
    }),

  cursor: (turn) =>
    step(turn, async () => {
      const agentId = `bc-${newId("")}`;
      const status = (value: string, label: string) =>
        showCard(turn, "zavik-cursor-cloud-status", `cursor-status:${agentId}`, {
          status: value,
          label,
          agentId,
        });
      status("creating", "正在准备云端环境");
      for (const [index, label] of cursorSteps.entries()) {
        await pause(turn, 300);
        status("running", label);
        const seq = index + 1;
        const entry = { seq, status: "completed", label };
        showCard(turn, "zavik-cursor-cloud-timeline", `cursor-step:${agentId}:${seq}`, entry);
      }
      showCard(turn, "zavik-cursor-cloud-result", `cursor-result:${agentId}`, {
        status: "finished",
        agentId,
        runId: newId("run"),
        text: "托盘图标补上了 20、24、32 像素三个尺寸，测试全部通过。",
        git: {
          branches: [
            {
              branch: "fix/tray-icon-sizes",
              prUrl: "https://github.com/qingyu-example/aurora/pull/418",
              repoUrl: "https://github.com/qingyu-example/aurora",
            },
          ],
        },
      });
    }),

  image: async (turn) => {
    const prompt = "海港日落的海报，扁平插画，暖色";
    const model = { modelId: "image-one", modelName: "Image One" };
    await callServiceTool(
      turn,
      "generate_image",
      { prompt, modelId: model.modelId, aspectRatio: "4:5" },
      () => ({ generation: { prompt, ...model } }),
    );
    const drawn = store.file.get("harbourposter");
    if (!drawn) return;
    const id = newId("img");
    store.file.set(id, { ...drawn, id, organizationId: turn.session.organizationId });
    const asset = { id, title: "海港海报", mimeType: drawn.mimeType, width: 800, height: 1000 };
    await step(turn, async () => {
      showCard(turn, "zavik-image-asset", `image:${id}`, {
        assets: [asset],
        prompt,
        ...model,
        billing: { status: "charged", microcredits: 40_000 },
      });
      await say(turn, "海报画好了。");
    });
  },

  document: async (turn) => {
    const title = "离线草稿：修复方案";
    const { document } = await callServiceTool(turn, "documents_create", { title }, () => {
      const { id, slug, summary, isPublished } = createDocument({
        organizationId: turn.session.organizationId,
        title,
        summary: "先存到电脑，联网后再上传。",
        body: "写下的每个字先存到电脑，联网后再上传。上传失败不提示，直到用户关闭窗口。",
        authorAgentId: turn.session.agentId,
      });
      return { document: { id, slug, title, summary, isPublished } };
    });
    await step(turn, () => say(turn, `草稿《${document.title}》已经放进知识库。`));
  },
};

export const cardNames = Object.keys(cards);

export async function showCards(turn: Turn, rest: string): Promise<void> {
  const [name = "", ...text] = rest.split(/\s+/);
  const chosen = Object.hasOwn(cards, name) ? [name] : cardNames;
  for (const card of chosen) await cards[card]?.(turn, text.join(" "));
}

function fence(cardType: string, payload: object): string {
  return `\`\`\`${cardType}\n${JSON.stringify(payload)}\n\`\`\``;
}

function saysFence(turn: Turn, words: string, cardType: string, payload: object): Promise<void> {
  return step(turn, () => say(turn, `${words}\n\n${fence(cardType, payload)}`));
}

function agentName(turn: Turn): string {
  return store.agent.get(turn.session.agentId ?? "")?.name ?? "默认助手";
}

function newestEvents(turn: Turn, count: number): TimelineEvent[] {
  const events = select(
    store.event,
    ({ organizationId, status, slug }) =>
      organizationId === turn.session.organizationId && status === "PUBLISHED" && slug !== null,
  );
  return pageOf(events, (event) => event.lastActivityAt, count).rows;
}
