/*
 * Builds the rows for models, tool connections, skills and connector credentials from short lists
 * and a few literals. `samplePlugins` fills in what the lists leave out, so a list entry shows
 * only where it differs from the usual. Connections, presets, skills and installed packs refer to
 * each other by key or slug, and those strings have to agree. Only the expiry of the credentials
 * depends on `now`.
 */
import type { ConnectionPreset, McpConnection, Skill, SkillPack } from "../store/plugins";
import type { Rows } from "../store/store";

/**
 * In milliseconds, unlike the DAY of the sample events, which counts hours.
 */
const DAY = 86_400_000;

/**
 * Fields given here win over the defaults in `samplePlugins`. An entry takes its own id as
 * `presetKey`, so one without a preset of that name, such as "feed", has to say null.
 */
const connections: (Partial<McpConnection> & Pick<McpConnection, "id" | "label" | "tools">)[] = [
  {
    id: "github",
    label: "GitHub",
    tools: [
      { name: "search_repositories", description: "按关键词查找仓库" },
      { name: "list_pull_requests", description: "列出仓库的合并请求" },
      { name: "get_file_contents", description: "读取仓库中的一个文件" },
      { name: "create_issue", description: "新建一个议题" },
      { name: "list_releases", description: "列出已发布的版本" },
    ],
    comingTool: { name: "merge_pull_request", description: "合并一个合并请求" },
  },
  {
    id: "notion",
    label: "Notion",
    hasBearer: false,
    tools: [
      { name: "search_pages", description: "搜索页面" },
      { name: "read_page", description: "读取页面内容" },
    ],
  },
  {
    id: "sentry",
    label: "Sentry",
    tools: [{ name: "list_issues", description: "列出最近的错误" }],
    fault: "401：凭证已过期，请重新填写 Auth Token",
  },
  {
    id: "feed",
    label: "Zavik Feed",
    isBuiltin: true,
    presetKey: null,
    tools: [
      { name: "events_search", description: "搜索团队动态" },
      { name: "documents_create", description: "新建文档草稿" },
    ],
  },
  {
    id: "legacycrm",
    label: "旧 CRM",
    enabled: false,
    presetKey: null,
    tools: [{ name: "find_customer", description: "按名称查找客户" }],
  },
];

type PresetRow = [
  key: string,
  label: string,
  category: string,
  authKind: ConnectionPreset["authKind"],
  description: string,
];

/**
 * The key becomes the row's id and also picks the icon: "amap" gives "/connector-icons/amap.svg".
 */
const presets: PresetRow[] = [
  ["github", "GitHub", "开发", "oauth", "读取仓库、合并请求和议题"],
  ["notion", "Notion", "知识", "oauth", "搜索并读取 Notion 页面"],
  ["sentry", "Sentry", "开发", "manual", "查看应用的错误和影响范围"],
  ["feishu", "飞书", "沟通", "oauth", "读取飞书文档和日程"],
  ["atlassian", "Atlassian", "项目", "oauth", "Jira 任务与 Confluence 页面"],
  ["amap", "高德地图", "数据", "manual", "地址解析与路线规划"],
  ["wecom", "企业微信", "沟通", "manual", "在企业微信里收发消息和文档"],
];

type SkillRow = [slug: string, name: string, category: string, version: string, text: string];

/**
 * The version is the latest one; `installed` says which version a pack actually holds.
 */
const skills: SkillRow[] = [
  ["release-notes", "发布说明", "写作", "2.1.0", "把合并记录改写成用户看得懂的更新说明"],
  ["meeting-minutes", "会议纪要", "写作", "1.4.0", "从录音或笔记整理出结论、分工和日期"],
  ["brainstorming", "头脑风暴", "思考", "1.0.3", "先发散二十个想法，再收敛到三个"],
  ["wecom", "企业微信", "沟通", "1.1.0", "在企业微信里查消息、建日程、写文档"],
  ["data-chart", "数据图表", "数据", "1.3.2", "为一组数字选择合适的图表并画出来"],
  ["translate-zh-en", "中英互译", "写作", "2.0.0", "按团队术语表翻译，保留语气"],
  ["contract-check", "合同检查", "法务", "0.9.1", "找出合同里少见或不利的条款"],
  ["weekly-report", "周报", "写作", "1.2.0", "从本周动态生成周报草稿"],
];

/**
 * Each slug has to appear in `skills`. The pinned version should fit the status: meeting-minutes
 * is upgradable because it is pinned to 1.2.0 while 1.4.0 is the latest, and the two active ones
 * match theirs.
 */
const installed: [slug: string, status: SkillPack["status"], pinnedVersion: string][] = [
  ["release-notes", "active", "2.1.0"],
  ["meeting-minutes", "upgradable", "1.2.0"],
  ["brainstorming", "detached", "1.0.3"],
  ["wecom", "active", "1.1.0"],
];

/**
 * Three models in two organizations make six endpoints. Row ids have to differ, so harbor's get a
 * suffix: "tongyi" and "tongyiharbor". `isDefault` compares the id before the suffix, which gives
 * each organization one default. The empty strings in the destructuring only satisfy the type
 * checker, as each row has four values. In `mcpConnection` the spread comes last so that an entry
 * overrides the defaults: "legacycrm" stays disabled.
 */
export function samplePlugins(now: number): Rows {
  return {
    modelEndpoint: [
      ["tongyi", "通义 Max", "aliyun", "qwen-max"],
      ["sonnet", "Claude Sonnet", "anthropic", "claude-sonnet"],
      ["gptmini", "GPT-5 mini", "openai", "gpt-5-mini"],
    ].flatMap(([id = "", name = "", provider = "", modelName = ""]) =>
      ["qingyu", "harbor"].map((organizationId) => ({
        id: organizationId === "qingyu" ? id : `${id}harbor`,
        organizationId,
        name,
        provider,
        modelName,
        isDefault: id === "tongyi",
      })),
    ),
    mcpConnection: connections.map((connection) => ({
      organizationId: "qingyu",
      enabled: true,
      isBuiltin: false,
      presetKey: connection.id,
      hasBearer: true,
      ...connection,
    })),
    connectionPreset: presets.map(([key, label, category, authKind, description]) => ({
      id: key,
      key,
      label,
      category,
      authKind,
      description,
      iconUrl: `/connector-icons/${key}.svg`,
      onlyFor: key === "wecom" ? "harbor" : undefined,
    })),
    skill: skills.map(
      ([slug, name, category, latestVersion, description]): Skill => ({
        id: slug,
        slug,
        name,
        category,
        latestVersion,
        description,
        rootPath: `skills/${slug}`,
      }),
    ),
    skillPack: installed.map(([skillSlug, status, pinnedVersion]) => ({
      id: `pack${skillSlug.replaceAll("-", "")}`,
      organizationId: "qingyu",
      skillSlug,
      status,
      pinnedVersion,
      visibilityScope: "ORG",
      nodes: [
        { id: `${skillSlug}1`, path: "SKILL.md", role: "entry", mode: "ref" },
        { id: `${skillSlug}2`, path: "examples.md", role: "file", mode: "ref" },
      ],
    })),
    directorySkill: [
      {
        id: "dirrelease",
        agentId: "steward",
        entryDocumentId: "releaseplaybook",
        name: "桌面端发布",
        description: "按发布手册核对条件、放量和回滚",
        installed: true,
        rootPath: "桌面端",
        documentIds: ["releaseplaybook", "shortcutmap"],
      },
      {
        id: "dirtone",
        agentId: "steward",
        entryDocumentId: "toneofvoice",
        name: "文案语气",
        description: "按团队语气修改中英文文案",
        installed: false,
        rootPath: "桌面端/设计",
        documentIds: ["toneofvoice"],
      },
    ],
    connectorCredential: [
      {
        id: "wecombot",
        organizationId: "harbor",
        connectorKey: "wecom",
        label: "港湾助手",
        status: "ACTIVE",
        materials: ["doc", "mail"].map((name) => ({
          capabilityKey: `wecom.mcp.${name}`,
          status: "ACTIVE",
          expiresAt: new Date(now + 6 * DAY).toISOString(),
        })),
        connectionStatus: "CONNECTED",
        inboundAgentId: "labassistant",
        grants: [{ agentId: "labassistant", capabilityKeys: ["wecom.mcp.doc"], status: "ACTIVE" }],
      },
    ],
  };
}
