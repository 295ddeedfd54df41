import type { ChatSession, McpConnectionDraft } from "../store/chat";
import type { Document } from "../store/documents";
import { newId } from "../store/store";

const THIRTY_MINUTES = 1_800_000;

export const cursorSteps = [
  "克隆仓库 aurora",
  "找到托盘图标的打包配置",
  "补充三个尺寸并运行测试",
  "推送分支，创建合并请求",
];

/** One connection to add, whose probe went well, and one to change, whose probe failed. */
export function connectionDraft(session: ChatSession): McpConnectionDraft {
  return {
    id: newId("mcpd"),
    organizationId: session.organizationId,
    sessionId: session.id,
    expiresAt: new Date(Date.now() + THIRTY_MINUTES).toISOString(),
    state: "open",
    items: [
      {
        itemId: "weather",
        action: "CREATE",
        label: "港口天气",
        baseUrl: "https://weather.qingyu.example/mcp",
        bearerMasked: "wk_••••81f2",
        selectedDefault: true,
        probe: {
          ok: true,
          toolCount: 3,
          toolNames: ["current_weather", "tide_table", "storm_warnings"],
          truncated: false,
        },
      },
      {
        itemId: "crm",
        action: "UPDATE",
        label: "旧 CRM",
        baseUrl: "https://crm.qingyu.example/v2/mcp",
        bearerMasked: "crm_••••20aa",
        selectedDefault: false,
        probe: {
          ok: false,
          toolCount: 0,
          toolNames: [],
          truncated: false,
          message: "连接超时：服务器在 10 秒内没有响应",
        },
        diff: {
          baseUrl: {
            from: "https://crm.qingyu.example/mcp",
            to: "https://crm.qingyu.example/v2/mcp",
          },
          bearerMasked: { from: "crm_••••7c31", to: "crm_••••20aa" },
        },
      },
    ],
  };
}

const improvements = [
  {
    before: "观察两小时",
    after: "观察四小时",
    reason: "上次的问题在第三个小时才出现。",
  },
  {
    before: "不在周五发布，也不在长假前一天发布。",
    after: "只在周一到周三发布，长假前一周不发布。",
    reason: "周四发布的两次，回滚都落在了周末。",
  },
];

/** Changes proposed to a document, as far as it still holds the passages they are about. */
export function revisionOf({ id, slug, title, body, updatedAt }: Document) {
  const hunks = improvements
    .map((improvement) => {
      const startOffset = body.indexOf(improvement.before);
      const endOffset = startOffset + improvement.before.length;
      return { id: newId("hnk"), startOffset, endOffset, ...improvement };
    })
    .filter(({ startOffset }) => startOffset >= 0);
  return {
    revisionId: newId("rev"),
    documentId: id,
    slug,
    title,
    baseUpdatedAt: updatedAt,
    baseBody: body,
    proposedBody: hunks.reduce((text, { before, after }) => text.replace(before, after), body),
    hunks,
  };
}
