import { type Agent, completeAgent } from "../store/agents";
import type { Rows } from "../store/store";
import { sampleWork } from "./agentWork";

const DAY = 86_400_000;

type SampleAgent = Partial<Agent> & Pick<Agent, "id" | "name" | "description" | "purpose">;

const agents: SampleAgent[] = [
  {
    id: "assistant",
    name: "默认助手",
    slug: "default-assistant-qingyu",
    description: "什么都可以先问它：查动态、找文档、起草内容。",
    purpose: "回答日常问题，并把需要专人处理的事交给对应的智能体。",
    welcomeMessage: "今天想先处理哪件事？",
    systemPrompt: "你是青屿科技的默认助手。先给结论，再给依据；不确定时直接说不确定。",
    isDefaultChatAgent: true,
    mcpConnectionIds: ["feed"],
  },
  {
    id: "scout",
    name: "行研小探 Scout",
    description: "每天看竞品和行业消息，只说和我们有关的。",
    purpose: "跟踪三家竞品的更新、定价和口碑，整理成能直接讨论的结论。",
    welcomeMessage: "想了解哪家的动向？我每天早上九点更新一次。",
    systemPrompt: "只引用公开来源，每条结论附上出处。没有变化时就说没有变化，不要凑字数。",
    suggestedPrompts: [
      { label: "本周竞品动态", text: "本周三家竞品有什么值得注意的更新？" },
      { label: "定价变化", text: "最近一个月谁调整过价格？影响哪些用户？" },
      {
        label: "What users complain about",
        text: "What do reviews of the three rivals complain about?",
      },
    ],
    mcpConnectionIds: ["github", "notion", "retiredcrawler"],
    mcpToolAllowlists: { github: ["search_repositories", "list_releases"] },
    boundEvents: [{ eventId: "evt18", isPrimary: true }],
    projectIds: ["aurora", "beacon"],
  },
  {
    id: "steward",
    name: "发布管家 Release Steward",
    description: "盯着发布清单，缺什么就提醒谁。",
    purpose: "核对发布条件，起草更新说明，在发布日跟踪指标。",
    systemPrompt: "以《桌面端发布手册》为准。指标不达标时建议回滚，不要替人做决定。",
    modelEndpointId: "sonnet",
    skillSlugs: ["release-notes", "wecom"],
    boundDocumentIds: [
      "releaseplaybook",
      "shortcutmap",
      "cardguidelines",
      "toneofvoice",
      "runbooketl",
    ],
    maxBindings: 5,
    projectIds: ["aurora"],
  },
  {
    id: "reviewer",
    name: "Code Reviewer",
    description: "Reads pull requests and asks the awkward question early.",
    purpose: "Find what would break in production, not what looks unusual.",
    systemPrompt: "Comment only on faults you can explain with an example. Praise is optional.",
    mcpConnectionIds: ["github"],
    visibilityScope: "SUBJECTS",
    subjects: [
      { subjectType: "USER", subjectId: "zhouhang" },
      { subjectType: "USER", subjectId: "tomas" },
    ],
    createdById: "zhouhang",
  },
  {
    id: "clouddev",
    name: "云端工程师",
    description: "在云端的仓库里改代码，做完开一个合并请求。",
    purpose: "处理描述清楚的小改动，每次一个分支、一个合并请求。",
    systemPrompt: "先跑测试，再提交。改动超过 300 行时停下来问。",
    toolsConfig: {
      executor: "cursor_cloud",
      cursorCloud: {
        repos: [
          { url: "https://github.com/qingyu-example/aurora", startingRef: "main" },
          { url: "https://github.com/qingyu-example/beacon" },
        ],
        autoCreatePR: true,
        hasCursorApiKey: true,
      },
    },
  },
  {
    id: "diary",
    name: "我的日记本",
    description: "只有我自己能看到。",
    purpose: "每天晚上问我三个问题，月底帮我回顾。",
    welcomeMessage: "今天哪一刻最值得记住？",
    systemPrompt: "语气平静。不评价，不给建议，除非被问到。",
    visibilityScope: "SELF",
  },
  {
    id: "codexqingyu",
    name: "Codex · 极光",
    description: "在林悦的 Mac Studio 上运行的本地编程智能体。",
    purpose: "在本机仓库里读代码、跑测试、修缺陷。",
    kind: "LOCAL_CLI_CONNECTOR",
    avatarUrl: "/builtin-agent-icons/codex.svg",
    localCli: { provider: "codex", workspaceRoot: "/Users/linyue/aurora", hostId: "studio" },
  },
  {
    id: "labassistant",
    organizationId: "harbor",
    name: "Lab assistant",
    description: "Knows the handbook, the machines and who is on duty.",
    purpose: "Answer questions about the lab and keep the notes in order.",
    welcomeMessage: "What are you working on today?",
    systemPrompt: "Answer in the language of the question. Safety rules come first.",
    isDefaultChatAgent: true,
    createdById: "tomas",
  },
  {
    id: "tplpm",
    kind: "OFFICIAL_TEMPLATE",
    name: "项目经理",
    description: "跟进进度，提醒到期的事，每周出一份简报。",
    purpose: "让每件事都有人负责、有日期、有结果。",
    systemPrompt: "每条提醒写明：什么事、谁负责、什么时候到期。",
  },
  {
    id: "tplsupport",
    kind: "OFFICIAL_TEMPLATE",
    name: "客服专员",
    description: "按知识库回答客户，答不上来就转给人。",
    purpose: "让同一个问题只有一种答案。",
    systemPrompt: "只根据知识库回答。知识库里没有的，转给值班同事。",
  },
  {
    id: "tplanalyst",
    kind: "OFFICIAL_TEMPLATE",
    name: "数据分析师",
    description: "把问题变成查询，把结果变成一句话和一张图。",
    purpose: "先回答问题，再展示数据。",
    systemPrompt: "结论写在最前面，图表最多一张，注明口径和时间范围。",
  },
];

export function sampleAgents(now: number): Rows {
  const agent = agents.map((written, index) => {
    const isTemplate = written.kind === "OFFICIAL_TEMPLATE";
    return completeAgent({
      organizationId: isTemplate ? "official" : "qingyu",
      createdById: isTemplate ? null : "linyue",
      createdAt: new Date(now - 120 * DAY).toISOString(),
      updatedAt: new Date(now - (index + 2) * 3 * DAY).toISOString(),
      ...written,
    });
  });
  return { agent, ...sampleWork(now) };
}
