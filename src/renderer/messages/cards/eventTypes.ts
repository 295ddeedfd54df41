interface EventType {
  slug: string;
  name: string;
  color?: string;
}

/** The event types that every organisation has, with those that old events still carry. */
const PLATFORM_EVENT_TYPE_TEMPLATES: readonly EventType[] = [
  { slug: "meeting-record", name: "会议记录", color: "#E11D48" },
  { slug: "record-entry", name: "记录", color: "#0D9488" },
  { slug: "task", name: "任务", color: "#3B82F6" },
  { slug: "plan-item", name: "计划项", color: "#8B5CF6" },
  { slug: "approval-request", name: "审批请求", color: "#F59E0B" },
  { slug: "knowledge-outcome", name: "知识沉淀", color: "#7C3AED" },
  { slug: "document-created", name: "创建文档", color: "#6366F1" },
  { slug: "document-updated", name: "更新文档", color: "#6366F1" },
  { slug: "document-deleted", name: "删除文档", color: "#6366F1" },
  { slug: "document-archived", name: "归档文档", color: "#6366F1" },
  { slug: "member-joined", name: "成员加入", color: "#0EA5E9" },
  { slug: "change", name: "变更", color: "#10B981" },
  { slug: "deployment", name: "部署", color: "#0D9488" },
  { slug: "milestone", name: "里程碑" },
  { slug: "incident", name: "事故" },
  { slug: "software-bug", name: "软件缺陷", color: "#DC2626" },
  { slug: "bug-feedback", name: "Bug 反馈", color: "#EF4444" },
  { slug: "feature-release", name: "功能发布", color: "#10B981" },
  { slug: "documentation", name: "文档（遗留）" },
  { slug: "development", name: "开发进展（遗留）" },
  { slug: "code-review-plan", name: "代码审查计划（遗留）", color: "#8B5CF6" },
  { slug: "pemry-dev", name: "Pemry · 开发进展", color: "#3B82F6" },
  { slug: "task-plan", name: "任务计划" },
  { slug: "bid-project-implementation", name: "投标工程实施", color: "#3B82F6" },
  { slug: "outbound-message-request", name: "外发消息审批", color: "#B45309" },
];

export function getPlatformEventTypeTemplate(slug: string) {
  return PLATFORM_EVENT_TYPE_TEMPLATES.find((type) => type.slug === slug);
}
