type Mode = "NONE" | "OPTIONAL" | "REQUIRED";

/** What an event of a type can or must have. */
interface Capabilities {
  commitmentMode: Mode;
  deadlineMode: Mode;
  assigneeMode: Mode;
  subtasksMode: Mode;
  notifyMode: "NONE" | "ON_CREATE" | "ON_CREATE_AND_DUE";
  approvalMode: "NONE" | "BOTH" | "ENDPOINT";
}

interface EventType extends Capabilities {
  /** "legacy" types only stay for old events, "project" types were made for certain projects. */
  tier: "core" | "legacy" | "project";
  slug: string;
  name: string;
  /** When to use it. */
  description: string;
  category:
    | "knowledge"
    | "development"
    | "planning"
    | "governance"
    | "operations"
    | "communication"
    | "action";
  scope: "GLOBAL";
  /** 1 is the most important. */
  defaultImportance: 1 | 2 | 3 | 4 | 5;
  allowedStatuses: readonly ("DRAFT" | "PUBLISHED")[];
  color?: string;
  /** Tells agents how to use it. */
  protocolDoc?: string;
  /** The service checks events by them. */
  validationRules?: object;
  /** Whether new events can have it. */
  isEnabled: boolean;
}

const protocolDocs = import.meta.glob<string>("./eventTypeDocuments/*.md", {
  eager: true,
  query: "?raw",
  import: "default",
});

const knowledgeCapabilityNone: Capabilities = {
  commitmentMode: "NONE",
  deadlineMode: "NONE",
  assigneeMode: "NONE",
  subtasksMode: "NONE",
  notifyMode: "NONE",
  approvalMode: "NONE",
};

type Fields = Pick<EventType, "slug" | "name" | "description" | "category" | "defaultImportance"> &
  Partial<EventType>;

const templatesOf =
  (tier: EventType["tier"], isEnabled: boolean) =>
  (fields: Fields): EventType => ({
    ...knowledgeCapabilityNone,
    tier,
    isEnabled,
    scope: "GLOBAL",
    allowedStatuses: ["DRAFT", "PUBLISHED"],
    protocolDoc: protocolDocs[`./eventTypeDocuments/${fields.slug}.md`],
    ...fields,
  });

const coreTemplate = templatesOf("core", true);
const projectTemplate = templatesOf("project", true);
const legacyTemplate = templatesOf("legacy", false);

/** For what the service itself records of documents. */
const systemLifecycleGovernance = {
  governance: { agentCreation: "blocked" },
  zavikContract: "document_lifecycle",
};

const documentLifecycleDefaults = (slug: string, name: string, description: string) =>
  coreTemplate({
    slug,
    name,
    description,
    category: "knowledge",
    defaultImportance: 5,
    allowedStatuses: ["PUBLISHED"],
    color: "#6366F1",
    validationRules: systemLifecycleGovernance,
    isEnabled: false,
  });

/** For what somebody has to do: why, where it is shown, what it is made of and how it moves. */
const workRules = (
  purpose: { goal: string; useCases: string[]; antiPatterns: string[] },
  allowedRelationTypes: string[],
) => ({
  contract: {
    purpose,
    shape: {
      workSurface: "task-panel",
      queuePolicy: "pending-until-terminal",
      commitmentStatuses: ["OPEN", "IN_PROGRESS", "BLOCKED", "DONE", "CANCELLED"],
    },
    material: { allowedRelationTypes, allowAgentBinding: true, allowProject: true },
    motion: {
      defaultCommitmentStatus: "OPEN",
      agentHandoffStatus: "IN_PROGRESS",
      agentCompleteStatus: "DONE",
    },
  },
  governance: {
    agentCreation: "allowed",
    contextUse: "same_project",
    triggerPolicy: "on_status_change",
  },
});

/** The event types that every organisation has, with those that old events still carry. */
export const PLATFORM_EVENT_TYPE_TEMPLATES: readonly EventType[] = [
  coreTemplate({
    slug: "meeting-record",
    name: "会议记录",
    description:
      "由录音或现场会议生成的结构化会议记录；Event 写入会同步既有 MeetingRecording 的纪要、分析、转写归因和关联。",
    category: "knowledge",
    defaultImportance: 3,
    color: "#E11D48",
    validationRules: {
      record: { kind: ["meeting", "discussion", "interview", "retrospective", "sync"] },
      contract: {
        writeTool: "events_create",
        updateTool: "events_update",
        visibilityScope: "HIDDEN",
        typeData: {
          recordingId: { type: "string", required: true },
          version: 1,
          actions: { type: "array" },
          chapters: { type: "array" },
          speakerAttributions: { type: "array" },
        },
      },
    },
  }),
  coreTemplate({
    slug: "record-entry",
    name: "记录",
    description:
      "组织时间线中的通用记录：沉淀事实与结论；刷一刷呈现即已读；高影响记录须显式选择是否通知。",
    category: "knowledge",
    defaultImportance: 3,
    color: "#0D9488",
    validationRules: {
      zavikContract: "record",
      recordHighImpactImportanceMax: 2,
      record: {
        readPolicy: "mark_read_on_presented",
        swipePolicy: "ack_on_seen_or_swiped",
        notifyPolicy: "optional",
        receiptMode: "none",
      },
      governance: { agentCreation: "allowed", contextUse: "allowed", documentSink: "optional" },
    },
  }),
  coreTemplate({
    slug: "task",
    name: "任务",
    description: "可执行承诺：待办、后续行动与执行项；支持负责人、截止日、事项状态与数字员工接手。",
    category: "development",
    defaultImportance: 3,
    color: "#3B82F6",
    commitmentMode: "OPTIONAL",
    deadlineMode: "OPTIONAL",
    assigneeMode: "OPTIONAL",
    subtasksMode: "OPTIONAL",
    notifyMode: "ON_CREATE",
    validationRules: workRules(
      {
        goal: "让一项承诺有人执行，并跟踪到完成。",
        useCases: ["待办事项", "会议后续行动", "交给数字员工的工作"],
        antiPatterns: ["只陈述事实或结论", "登记代码缺陷"],
      },
      ["GROUPING", "SEQUENTIAL", "DEPENDENCY", "BLOCKING", "TRIGGER_MANUAL", "TRIGGER_AUTO"],
    ),
  }),
  coreTemplate({
    slug: "plan-item",
    name: "计划项",
    description: "计划类时间线条目：必须带主截止时间与子任务分解。",
    category: "planning",
    defaultImportance: 3,
    color: "#8B5CF6",
    commitmentMode: "REQUIRED",
    deadlineMode: "REQUIRED",
    assigneeMode: "OPTIONAL",
    subtasksMode: "REQUIRED",
    notifyMode: "ON_CREATE_AND_DUE",
  }),
  coreTemplate({
    slug: "approval-request",
    name: "审批请求",
    description: "需要审批的决策或变更请求；创建后进入 PENDING，可在 Feed/端点批复。",
    category: "governance",
    defaultImportance: 2,
    color: "#F59E0B",
    commitmentMode: "OPTIONAL",
    deadlineMode: "OPTIONAL",
    notifyMode: "ON_CREATE",
    approvalMode: "BOTH",
  }),
  coreTemplate({
    slug: "knowledge-outcome",
    name: "知识沉淀",
    description:
      "宣布长期知识、规范或 Playbook 已成型；写组织文档正文请用 documents_*，勿与本类型混淆。",
    category: "knowledge",
    defaultImportance: 4,
    color: "#7C3AED",
    validationRules: { governance: { agentCreation: "allowed", documentSink: "optional" } },
  }),
  documentLifecycleDefaults(
    "document-created",
    "创建文档",
    "组织文档已创建；由系统在 documents_create 成功后自动写入，Agent 勿手动选用。",
  ),
  documentLifecycleDefaults(
    "document-updated",
    "更新文档",
    "历史遗留审计类型；新保存不再自动 emit。正文修订由 Document 自身承载，Feed 宣布请用 knowledge-outcome。",
  ),
  documentLifecycleDefaults("document-deleted", "删除文档", "组织文档已永久删除；由系统自动写入。"),
  documentLifecycleDefaults(
    "document-archived",
    "归档文档",
    "组织文档已归档或标记为过时；由系统自动写入。",
  ),
  coreTemplate({
    slug: "member-joined",
    name: "成员加入",
    description: "组织成员加入团队；由系统在成员创建或邀请接受成功后自动写入，Agent 勿手动选用。",
    category: "communication",
    defaultImportance: 5,
    allowedStatuses: ["PUBLISHED"],
    color: "#0EA5E9",
    validationRules: {
      governance: { agentCreation: "blocked" },
      zavikContract: "member_lifecycle",
    },
    isEnabled: false,
  }),
  coreTemplate({
    slug: "change",
    name: "变更",
    description: "代码变更、配置调整与功能更新记录。",
    category: "development",
    defaultImportance: 3,
    color: "#10B981",
  }),
  coreTemplate({
    slug: "deployment",
    name: "部署",
    description: "系统部署、发布与回滚相关事件。",
    category: "operations",
    defaultImportance: 2,
    color: "#0D9488",
  }),
  coreTemplate({
    slug: "milestone",
    name: "里程碑",
    description: "项目里程碑与重要节点达成记录。",
    category: "operations",
    defaultImportance: 3,
  }),
  coreTemplate({
    slug: "incident",
    name: "事故",
    description: "系统故障、异常与需要响应的事故记录。",
    category: "operations",
    defaultImportance: 1,
  }),
  coreTemplate({
    slug: "software-bug",
    name: "软件缺陷",
    description:
      "代码工程项目中的缺陷票；用于研发项目的 Bug/Triage 工作流，不用于反馈 Zavik Feed 平台自身问题。",
    category: "development",
    defaultImportance: 2,
    color: "#DC2626",
    commitmentMode: "REQUIRED",
    deadlineMode: "OPTIONAL",
    assigneeMode: "REQUIRED",
    subtasksMode: "OPTIONAL",
    notifyMode: "ON_CREATE",
    validationRules: {
      ...workRules(
        {
          goal: "让一个代码缺陷经过分诊、修复和验证。",
          useCases: ["可以重现的错误行为", "测试或监控发现的问题"],
          antiPatterns: ["反馈 Zavik Feed 平台自身问题", "提出新功能"],
        },
        ["GROUPING", "DEPENDENCY", "BLOCKING", "REFERENCE"],
      ),
      development: { linearRole: "bug", triageRequired: true },
    },
  }),
  coreTemplate({
    slug: "bug-feedback",
    name: "Bug 反馈",
    description:
      "通用产品/平台问题反馈；Zavik Feed 自身问题可由 submit-zavik-feedback 写入。软件项目缺陷请使用 software-bug。",
    category: "development",
    defaultImportance: 2,
    color: "#EF4444",
    commitmentMode: "OPTIONAL",
  }),
  coreTemplate({
    slug: "feature-release",
    name: "功能发布",
    description: "面向用户或管理员可见的功能上线与版本说明。",
    category: "development",
    defaultImportance: 4,
    color: "#10B981",
  }),
  legacyTemplate({
    slug: "documentation",
    name: "文档（遗留）",
    description: "历史遗留类型；新事件请用 knowledge-outcome（知识沉淀）或 documents_*。",
    category: "knowledge",
    defaultImportance: 4,
  }),
  legacyTemplate({
    slug: "development",
    name: "开发进展（遗留）",
    description: "历史遗留类型；新进展请使用 change、task 或 record-entry。",
    category: "development",
    defaultImportance: 3,
  }),
  legacyTemplate({
    slug: "code-review-plan",
    name: "代码审查计划（遗留）",
    description: "历史遗留类型；新计划请使用 plan-item 或 task。",
    category: "development",
    defaultImportance: 2,
    color: "#8B5CF6",
    commitmentMode: "OPTIONAL",
    deadlineMode: "OPTIONAL",
    subtasksMode: "REQUIRED",
    notifyMode: "ON_CREATE_AND_DUE",
  }),
  projectTemplate({
    slug: "pemry-dev",
    name: "Pemry · 开发进展",
    description: "Pemry 项目专用：记录该客户项目的开发进展。",
    category: "development",
    defaultImportance: 3,
    color: "#3B82F6",
  }),
  projectTemplate({
    slug: "task-plan",
    name: "任务计划",
    description: "项目任务计划专用类型（遗留项目白名单）。",
    category: "action",
    defaultImportance: 3,
  }),
  projectTemplate({
    slug: "bid-project-implementation",
    name: "投标工程实施",
    description: "投标工程从准备到交付的实施过程记录。",
    category: "operations",
    defaultImportance: 3,
    color: "#3B82F6",
  }),
  coreTemplate({
    slug: "outbound-message-request",
    name: "外发消息审批",
    description: "Agent 外发消息命中策略审批时的待审快照；通过后触发真实投递，拒绝则终止。",
    category: "governance",
    defaultImportance: 2,
    color: "#B45309",
    approvalMode: "ENDPOINT",
  }),
];

export const PLATFORM_EVENT_TYPE_BY_SLUG = new Map(
  PLATFORM_EVENT_TYPE_TEMPLATES.map((type) => [type.slug, type]),
);

export const getPlatformEventTypeTemplate = (slug: string) => PLATFORM_EVENT_TYPE_BY_SLUG.get(slug);
