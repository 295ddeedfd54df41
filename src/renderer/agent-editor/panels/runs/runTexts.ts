import type { AgentRun } from "@/renderer/client/agents/agentRuns";
import type { AppLocale } from "@/renderer/i18n/locale";
import { formatDateTimeLabel, formatTimelineMobileStatusTime } from "@/renderer/kit/dates";

const TRIGGERS: Record<string, string> = {
  cron: "定时",
  webhook: "Webhook",
  comment: "评论",
  im: "IM",
};

export const formatAgentRunTriggerLabel = (trigger: string) => TRIGGERS[trigger] ?? "手动";

/** When a run has begun and how long it took. */
export function runTimes(run: AgentRun, locale: AppLocale, now = Date.now()) {
  const start = new Date(run.startedAt ?? run.completedAt ?? now);
  const end = run.completedAt && new Date(run.completedAt);
  const begun = formatTimelineMobileStatusTime(start, now, locale);
  return {
    label: end ? `${begun} · ${Math.round((end.getTime() - start.getTime()) / 1000)}s` : begun,
    fullStart: formatDateTimeLabel(start, locale),
  };
}

const SNIPPET_LENGTH = 80;

/** What a run has come to, in one line. */
export function runResult({ error, output }: AgentRun) {
  const isError = Boolean(error?.trim());
  const text = (isError ? error : output)?.trim() ?? "";
  const snippet = text.length > SNIPPET_LENGTH ? `${text.slice(0, SNIPPET_LENGTH)}…` : text;
  return { text, isError, snippet: snippet || "—" };
}

/** The beginning and the end of an id that is too long to read. */
export function shortenId(id: string, head = 10, tail = 6) {
  return id.length <= head + tail + 1 ? id : `${id.slice(0, head)}…${id.slice(-tail)}`;
}
