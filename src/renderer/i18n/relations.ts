import type { AppLocale } from "./locale";

type Label = Record<AppLocale, string>;

interface RelationLabels {
  /** Heads a group of related events. */
  title: Label;
  short: Label;
  /** What a related event is to the one on screen, where the direction matters. */
  asChild?: Label;
  asParent?: Label;
}

const RELATIONS = {
  grouping: {
    title: { zh: "背景与相关事件", en: "Background & related" },
    short: { zh: "分组", en: "Group" },
  },
  timeline: {
    title: { zh: "阶段进展", en: "Timeline" },
    short: { zh: "时间线", en: "Timeline" },
    asChild: { zh: "后续", en: "Next" },
    asParent: { zh: "前序", en: "Prev" },
  },
  sequential: {
    title: { zh: "顺序关系", en: "Sequence" },
    short: { zh: "顺序", en: "Seq" },
    asChild: { zh: "后续", en: "Next" },
    asParent: { zh: "前序", en: "Prev" },
  },
  dependency: {
    title: { zh: "依赖与组成部分", en: "Dependencies" },
    short: { zh: "依赖", en: "Dep" },
    asChild: { zh: "阻塞", en: "Blocks" },
    asParent: { zh: "被阻塞", en: "Blocked" },
  },
  blocking: {
    title: { zh: "阻塞关系", en: "Blocking" },
    short: { zh: "阻塞", en: "Block" },
    asChild: { zh: "被阻塞", en: "Blocked" },
    asParent: { zh: "阻塞", en: "Blocks" },
  },
  blocked_by: {
    title: { zh: "被阻塞", en: "Blocked by" },
    short: { zh: "被阻塞", en: "Blocked" },
    asChild: { zh: "阻塞", en: "Blocks" },
    asParent: { zh: "被阻塞", en: "Blocked" },
  },
  trigger_auto: {
    title: { zh: "自动触发", en: "Auto trigger" },
    short: { zh: "自动触发", en: "Auto" },
    asChild: { zh: "被触发", en: "Triggered" },
    asParent: { zh: "触发", en: "Triggers" },
  },
  trigger_manual: {
    title: { zh: "手动触发", en: "Manual trigger" },
    short: { zh: "手动", en: "Manual" },
    asChild: { zh: "被触发", en: "Triggered" },
    asParent: { zh: "触发", en: "Triggers" },
  },
  conditional: {
    title: { zh: "条件触发", en: "Conditional" },
    short: { zh: "条件", en: "If" },
    asChild: { zh: "被条件触发", en: "Cond. triggered" },
    asParent: { zh: "条件触发", en: "Cond. trigger" },
  },
  output_input: {
    title: { zh: "数据流", en: "Data flow" },
    short: { zh: "数据流", en: "Flow" },
    asChild: { zh: "输入", en: "Input" },
    asParent: { zh: "输出", en: "Output" },
  },
  data_dependency: {
    title: { zh: "数据依赖", en: "Data dependency" },
    short: { zh: "数据依赖", en: "Data" },
    asChild: { zh: "数据阻塞", en: "Data blocks" },
    asParent: { zh: "数据被阻塞", en: "Data blocked" },
  },
  reference: {
    title: { zh: "延伸阅读", en: "Further reading" },
    short: { zh: "参考", en: "Ref" },
  },
  related: {
    title: { zh: "相关事件", en: "Related" },
    short: { zh: "相关", en: "Rel" },
  },
} satisfies Record<string, RelationLabels>;

type RelationKey = keyof typeof RELATIONS;

/** The service writes relation types in either case. */
function relationKey(type: string) {
  const key = type.toLowerCase();
  return Object.hasOwn(RELATIONS, key) ? (key as RelationKey) : undefined;
}

function labelsOf(type: string): RelationLabels | undefined {
  const key = relationKey(type);
  return key && RELATIONS[key];
}

export function relationGroupTitle(locale: AppLocale, type: string) {
  return labelsOf(type)?.title[locale] ?? type;
}

function getRelationTypeShortLabel(locale: AppLocale, type: string) {
  return labelsOf(type)?.short[locale] ?? type.slice(0, 2);
}

export function getRelationPerspectiveLabel(
  locale: AppLocale,
  type: string,
  perspective: "asChild" | "asParent",
) {
  return labelsOf(type)?.[perspective]?.[locale] ?? getRelationTypeShortLabel(locale, type);
}
