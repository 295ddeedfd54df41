/*
 * Builds the project and event type rows, deriving whatever follows from an id or slug. Both
 * tables are keyed by readable names that other sample data refers to, so renaming one means
 * changing its references too.
 */
import type { EventType, Project } from "../store/events";
import type { Rows } from "../store/store";

/**
 * `slug` and `rootFolderId` are left out because `sampleProjects` makes them from the id. One
 * project is archived and has no accent color, which covers both cases.
 */
const projects: Omit<Project, "slug" | "rootFolderId">[] = [
  {
    id: "aurora",
    organizationId: "qingyu",
    name: "极光 · 桌面端",
    accentColor: "#3B82F6",
    description: "常驻桌面的团队工作台",
    isArchived: false,
  },
  {
    id: "tide",
    organizationId: "qingyu",
    name: "潮汐数据平台",
    accentColor: "#0D9488",
    description: "接入、清洗和按时送达的数据",
    isArchived: false,
  },
  {
    id: "beacon",
    organizationId: "qingyu",
    name: "Beacon 官网改版",
    accentColor: "#F59E0B",
    description: "让陌生人五秒内明白我们做什么",
    isArchived: false,
  },
  {
    id: "reef",
    organizationId: "qingyu",
    name: "礁石",
    accentColor: null,
    description: "已结束的内部工单系统",
    isArchived: true,
  },
  {
    id: "pier",
    organizationId: "harbor",
    name: "Pier Research",
    accentColor: "#8B5CF6",
    description: "How dock workers hand over a shift",
    isArchived: false,
  },
];

/**
 * The optional values go by position: a type with an approval mode but no color would have to pass
 * undefined for the color.
 */
type TypeRow = [
  slug: string,
  name: string,
  category: string,
  color?: string,
  approvalMode?: EventType["approvalMode"],
];

/**
 * The slug doubles as the row's id, so it has to be unique; sample.test.ts looks up each event's
 * `platformTypeSlug` by it.
 */
const eventTypes: TypeRow[] = [
  ["meeting-record", "会议记录", "knowledge", "#E11D48"],
  ["record-entry", "记录", "knowledge", "#0D9488"],
  ["task", "任务", "development", "#3B82F6"],
  ["plan-item", "计划项", "planning", "#8B5CF6"],
  ["approval-request", "审批请求", "governance", "#F59E0B", "BOTH"],
  ["knowledge-outcome", "知识沉淀", "knowledge", "#7C3AED"],
  ["member-joined", "成员加入", "communication", "#0EA5E9"],
  ["change", "变更", "development", "#10B981"],
  ["deployment", "部署", "operations", "#0D9488"],
  ["milestone", "里程碑", "operations"],
  ["incident", "事故", "operations"],
  ["software-bug", "软件缺陷", "development", "#DC2626"],
  ["bug-feedback", "Bug 反馈", "development", "#EF4444"],
  ["feature-release", "功能发布", "development", "#10B981"],
  ["outbound-message-request", "外发消息审批", "governance", "#B45309", "ENDPOINT"],
  ["documentation", "文档（遗留）", "knowledge"],
];

/**
 * "aurora" gets the root folder "auroraroot". A missing color becomes null and a missing approval
 * mode "NONE", as for "milestone". Only "documentation" is disabled.
 */
export function sampleProjects(): Rows {
  return {
    project: projects.map((project) => ({
      ...project,
      slug: project.id,
      rootFolderId: `${project.id}root`,
    })),
    eventType: eventTypes.map(([slug, name, category, color = null, approvalMode = "NONE"]) => ({
      id: slug,
      slug,
      name,
      category,
      color,
      approvalMode,
      isEnabled: slug !== "documentation",
    })),
  };
}
