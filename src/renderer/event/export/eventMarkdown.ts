import type { EventDiscussion } from "@/renderer/client/events/eventComments";
import { stripDocumentBodyLeadHeading } from "@/renderer/editor/documentBody";
import { getEventDetailCopy } from "@/renderer/i18n/event";
import {
  formatCommitmentStatusLabel,
  formatEventStatusLabel,
  formatEventTypeCategoryLabel,
} from "@/renderer/i18n/eventLabels";
import { type AppLocale, intlLocaleForApp } from "@/renderer/i18n/locale";
import { relationGroupTitle } from "@/renderer/i18n/relations";
import { formatDateLabel, formatDateTimeLabel } from "@/renderer/kit/dates";
import { approvalActionLabel, approvalStatusLabel } from "../approvalLabels";
import type { DesktopEventDetail } from "../desktopEvent";
import { eventLink, eventShareUrl } from "./eventLinks";
import { buildEventDetailTimeRows } from "./timeRows";

const REACTION_EMOJI: Record<string, string> = { THUMBS: "👍", PARTY: "🎉", HEART: "❤️" };

/** What the export tells of a discussion. */
export interface EventCommentsExportPayload {
  threads: ExportedComment[];
  reactions: EventDiscussion["reactions"];
}

interface ExportedComment {
  authorLabel: string;
  createdAt: string;
  body: string;
  replies: ExportedComment[];
}

type Line = string | false | null | undefined;

/** A heading with what stands below it; nothing where there is nothing to tell. */
function section(title: string, lines: Line[]): string[] {
  const written = lines.filter((line) => typeof line === "string");
  return written.length > 0 ? [`## ${title}`, "", ...written, ""] : [];
}

const indent = (text: string, blanks: string) =>
  text.trim()
    ? text
        .trim()
        .split("\n")
        .map((line) => blanks + line)
    : [];

function commentLines(comments: ExportedComment[], locale: AppLocale, blanks = ""): string[] {
  return comments.flatMap(({ authorLabel, createdAt, body, replies }) => [
    `${blanks}- **${authorLabel}** · ${formatDateTimeLabel(createdAt, locale)}`,
    ...indent(body, `${blanks}  `),
    ...commentLines(replies, locale, `${blanks}  `),
  ]);
}

/**
 * The whole event as one Markdown document, to be pasted elsewhere. Others read it by its lines, so
 * their order and their blanks stay as they are.
 */
export function buildEventDetailMarkdown(
  event: DesktopEventDetail,
  { locale, comments }: { locale: AppLocale; comments: EventCommentsExportPayload | null },
) {
  const text = getEventDetailCopy(locale);
  const label = text.markdownExport;
  const { type, project } = event;
  const dateTime = (time: string | null) => formatDateTimeLabel(time, locale);
  const date = (time: string | null) => formatDateLabel(time, locale);
  const projectName = project && `${project.name} (${project.slug})`;
  const exportedAt = new Intl.DateTimeFormat(intlLocaleForApp(locale), {
    dateStyle: "medium",
    timeStyle: "short",
  }).format(Date.now());
  const approvalStatus = approvalStatusLabel(locale, event.approvalStatus);
  const category = type?.category && formatEventTypeCategoryLabel(locale, type.category);
  const entry = (name: string, value: string | null | undefined | false) =>
    value && `- ${name}: ${value}`;

  const head = [
    `[${event.title}](${eventShareUrl(event.slug)})`,
    type?.name,
    project?.name && projectName,
    `${label.exportedAt} ${exportedAt}`,
  ];

  const facts = [
    entry(label.id, `\`${event.id}\``),
    entry(label.slug, `\`${event.slug}\``),
    entry(label.status, formatEventStatusLabel(locale, event.status)),
    entry(text.eventType, type && (category ? `${type.name} (${category})` : type.name)),
    ...buildEventDetailTimeRows(event).map(({ label, time }) =>
      entry(text[label], time === null ? text.notPublishedYet : dateTime(time)),
    ),
    entry(text.deadlineAt, event.deadlineAt && dateTime(event.deadlineAt)),
    entry(
      label.commitmentStatus,
      event.commitmentStatus && formatCommitmentStatusLabel(locale, event.commitmentStatus),
    ),
    entry(text.approvalTitle, approvalStatus),
    entry(text.project, projectName),
    entry(text.publisher, event.publishedByLabel?.trim() && event.publishedByLabel),
    entry(label.submittedBy, event.submittedByLabel?.trim() && event.submittedByLabel),
    entry(label.tags, event.tags.join(", ")),
    entry(label.collections, event.collections.join(", ")),
  ];

  const sources = event.sources.map(({ label, url, isPrimary }) => {
    const name = url.trim() ? `[${label}](${url})` : label;
    return `- ${name} — ${isPrimary ? text.primarySource : text.secondarySource}`;
  });

  const parents = event.parents.map(
    ({ title, slug, relationType }) =>
      `- ${eventLink(title, slug)} — ${relationGroupTitle(locale, relationType)}`,
  );

  const relations = event.relationGroups
    .filter(({ items }) => items.length > 0)
    .flatMap(({ type, items }) => [
      `### ${relationGroupTitle(locale, type)}`,
      "",
      ...items.flatMap(({ title, slug, summary, eventDate, deadlineAt, isPinned }) => [
        `- **${date(eventDate)}${isPinned ? ` · ${text.pinnedBadge}` : ""}** — ${eventLink(title, slug)}`,
        summary?.trim() ? `  ${summary.trim()}` : null,
        deadlineAt && `  ${text.subtaskDeadline}: ${dateTime(deadlineAt)}`,
      ]),
      "",
    ]);

  const updates = event.updates.flatMap(({ title, summary, updateDate }) => [
    `### ${date(updateDate)} — ${title}`,
    ...(summary?.trim() ? ["", summary.trim()] : []),
    "",
  ]);

  const approvals = event.approvalRecords.flatMap(
    ({ createdAt, reviewerLabel, action, source, comment }) => {
      const reviewer = reviewerLabel?.trim() ? reviewerLabel : label.unknownReviewer;
      const decision = `${approvalActionLabel(locale, action ?? "")} (${source ?? ""})`;
      return [
        `  - ${dateTime(createdAt)} · ${reviewer} · ${decision}`,
        comment?.trim() && `    ${comment.trim()}`,
      ];
    },
  );

  const reactions = (comments?.reactions ?? [])
    .filter(({ entries }) => entries.length > 0)
    .map(({ reaction, entries }) => {
      const names = entries.map(({ authorLabel }) => `**${authorLabel}**`).join(", ");
      return `- ${REACTION_EMOJI[reaction] ?? reaction} ${names}`;
    });

  const body = stripDocumentBodyLeadHeading(event.body, event.title).trim();
  const lines = [
    `# ${event.title}`,
    "",
    `> ${head.filter(Boolean).join(" · ")}`,
    "",
    ...section(label.summary, [event.summary.trim() || null]),
    ...section(label.body, [body || null]),
    ...section(
      label.meta,
      facts.map((fact) => fact || null),
    ),
    ...section(text.sources, sources),
    ...section(text.relationTreeParents, parents),
    ...withoutLastBlank(section(text.relations, relations)),
    ...withoutLastBlank(section(text.updates, updates)),
    ...(type && type.approvalMode !== "NONE"
      ? section(text.approvalTitle, [
          entry(label.currentStatus, approvalStatus) || null,
          approvals.length > 0 && `- ${text.approvalHistory}:`,
          ...approvals.map((line) => line || null),
        ])
      : []),
    ...section(label.comments, [
      ...commentLines(comments?.threads ?? [], locale),
      ...(reactions.length > 0 ? [`### ${label.reactions}`, "", ...reactions] : []),
    ]),
  ];
  return `${lines.join("\n").trim()}\n`;
}

/** Each group in these sections has brought its own blank line. */
const withoutLastBlank = (lines: string[]) => lines.slice(0, -1);
