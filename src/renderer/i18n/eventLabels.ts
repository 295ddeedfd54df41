import type { AppLocale } from "./locale";

type Labels = Record<string, Record<AppLocale, string>>;

const EVENT_STATUS_LABELS: Labels = {
  DRAFT: { zh: "草稿", en: "Draft" },
  REVIEWING: { zh: "审核中", en: "In review" },
  PUBLISHED: { zh: "已发布", en: "Published" },
  ARCHIVED: { zh: "已归档", en: "Archived" },
};

const COMMITMENT_STATUS_LABELS: Labels = {
  OPEN: { zh: "未开始", en: "Open" },
  IN_PROGRESS: { zh: "进行中", en: "In progress" },
  BLOCKED: { zh: "受阻", en: "Blocked" },
  DONE: { zh: "已完成", en: "Done" },
  CANCELLED: { zh: "已取消", en: "Cancelled" },
};

const EVENT_TYPE_CATEGORY_LABELS: Labels = {
  planning: { zh: "规划", en: "Planning" },
  operations: { zh: "运营", en: "Operations" },
  development: { zh: "研发", en: "Development" },
  security: { zh: "安全", en: "Security" },
  analysis: { zh: "分析", en: "Analysis" },
  action: { zh: "行动", en: "Action" },
  communication: { zh: "沟通", en: "Communication" },
  compliance: { zh: "合规", en: "Compliance" },
  knowledge: { zh: "知识", en: "Knowledge" },
  documentation: { zh: "文档", en: "Documentation" },
};

function labelOf(labels: Labels, key: string, locale: AppLocale) {
  return Object.hasOwn(labels, key) ? labels[key]?.[locale] : undefined;
}

export function formatEventStatusLabel(locale: AppLocale, status: string) {
  return labelOf(EVENT_STATUS_LABELS, status.toUpperCase(), locale) ?? status;
}

export function formatCommitmentStatusLabel(locale: AppLocale, status: string) {
  return labelOf(COMMITMENT_STATUS_LABELS, status.toUpperCase(), locale) ?? status;
}

/** A blank category has no label. */
export function formatEventTypeCategoryLabel(
  locale: AppLocale,
  category: string | null | undefined,
) {
  const key = category?.trim().toLowerCase();
  if (!category || !key) return null;
  return labelOf(EVENT_TYPE_CATEGORY_LABELS, key, locale) ?? category;
}
