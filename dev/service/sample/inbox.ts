/*
 * Turns two short lists, one for each organization, into full notifications that all belong to the
 * user linyue. A row gives its age in hours, and its place in the list decides both its id and
 * whether it is read. `sampleInbox` joins the two lists into one table and counts the ages back
 * from the `now` that it is given.
 */
import type { Notification } from "../store/inbox";
import type { Rows } from "../store/store";

const HOUR = 3_600_000;

/**
 * `related` holds the ids of the records that the row is about and may be left out, as in the
 * weekly summary. sample.test.ts fails when an `eventId` or `documentId` here has no record.
 */
type NotificationRow = [
  hoursAgo: number,
  type: string,
  href: string,
  actorLabel: string | null,
  summary: string,
  related?: Pick<Notification, "eventId" | "documentId" | "chatSessionId">,
];

/** From newest to oldest; the first six are unread. */
const qingyu: NotificationRow[] = [
  [
    1,
    "MENTION",
    "/feed",
    "苏晴",
    "苏晴在《桌面端周会：Beta 范围与分工》中提到了你",
    { eventId: "evt01" },
  ],
  [2, "REPLY", "/feed", "周航", "周航回复了你的评论：可以，详情窗口保留", { eventId: "evt01" }],
  [
    7,
    "EVENT_NEW_COMMENT",
    "/feed",
    "何欣",
    "何欣评论了《Windows 高分屏托盘图标模糊》",
    { eventId: "evt02" },
  ],
  [
    18,
    "APPROVAL_PENDING",
    "/feed",
    "苏晴",
    "苏晴提交了审批：Beta 用户激励预算 8 万元",
    { eventId: "evt04" },
  ],
  [21, "MCP_ACCESS_REQUESTED", "/settings", "Tomás Rivera", "Tomás Rivera 申请使用 GitHub 连接"],
  [
    29,
    "MENTION",
    "/events/notification-delay",
    "陈默",
    "陈默在《通知延迟 12 分钟事故》中提到了你",
    { eventId: "evt07" },
  ],
  [
    33,
    "DOCUMENT_MENTION",
    "/docs/release-playbook",
    "周航",
    "周航在《桌面端发布手册》中提到了你",
    { documentId: "releaseplaybook" },
  ],
  [
    40,
    "CHAT_MENTION",
    "/agent/ses01",
    "默认助手",
    "默认助手整理好了 Beta 反馈",
    { chatSessionId: "ses01" },
  ],
  [
    52,
    "APPROVAL_DECIDED",
    "/feed",
    "法务审批流",
    "《数据保留策略调整》需要修改",
    { eventId: "evt15" },
  ],
  [
    60,
    "MEETING_RECORDING_READY",
    "/feed",
    null,
    "桌面端周会的录音已整理成会议记录",
    { eventId: "evt01" },
  ],
  [75, "WEEKLY_SUMMARY", "/feed", null, "上周团队发布了 14 条动态，3 条与你有关"],
  [
    90,
    "DOCUMENT_NEW_COMMENT",
    "/docs/release-playbook",
    "Tomás Rivera",
    "Tomás Rivera 评论了《桌面端发布手册》",
    { documentId: "releaseplaybook" },
  ],
  [
    110,
    "EVENT_WATCH_ACTIVITY",
    "/feed",
    "何欣",
    "你关注的《第 100 位 Beta 用户》有新动态",
    { eventId: "evt14" },
  ],
  [
    130,
    "DOCUMENT_REPLY",
    "/docs/release-playbook",
    "周航",
    "周航回复了你在《桌面端发布手册》中的评论",
    { documentId: "releaseplaybook" },
  ],
  [180, "TABLE_IMPORT_READY", "/feed", null, "客户名单已导入，共 1,204 行"],
  [240, "MCP_ACCESS_DECIDED", "/settings", "陈默", "陈默通过了你对 Sentry 连接的申请"],
  [330, "MCP_CONNECTION_DISABLED", "/settings", "陈默", "陈默停用了「旧 CRM」连接"],
  [420, "MCP_OWNER_TRANSFERRED", "/settings", "陈默", "陈默把 Notion 连接转给了你"],
];

/**
 * Newest first like the list above, but only the first row stays unread.
 */
const harbor: NotificationRow[] = [
  [
    5,
    "EVENT_NEW_COMMENT",
    "/feed",
    "Amelia Shaw",
    "Amelia Shaw commented on “Pier kickoff: research questions”",
    { eventId: "evt41" },
  ],
  [
    80,
    "DOCUMENT_MENTION",
    "/docs/pier-protocol",
    "Tomás Rivera",
    "Tomás Rivera mentioned you in “Pier protocol”",
    { documentId: "pierprotocol" },
  ],
];

/**
 * Ages are relative to `now`, so the inbox looks equally recent whenever the service starts.
 */
export function sampleInbox(now: number): Rows {
  // Takes the organization and its number of unread rows first and returns the function for `map`,
  // which supplies row and index. With ("qingyu", 6), indexes 0 to 5 get `readAt: null` and index
  // 6 counts as read at the moment it was created. The ids run from "ntfqingyu1" and move when a
  // row is inserted. Spreading an undefined `related` adds no fields.
  const complete =
    (organizationId: string, unread: number) =>
    (
      [hoursAgo, type, href, actorLabel, summary, related]: NotificationRow,
      index: number,
    ): Notification => {
      // 29 hours are 104,400,000 ms, so that row is dated one day and five hours before `now`.
      const createdAt = new Date(now - hoursAgo * HOUR).toISOString();
      return {
        id: `ntf${organizationId}${index + 1}`,
        organizationId,
        userId: "linyue",
        type,
        href,
        summary,
        actorLabel,
        createdAt,
        readAt: index < unread ? null : createdAt,
        ...related,
      };
    };
  return {
    notification: [...qingyu.map(complete("qingyu", 6)), ...harbor.map(complete("harbor", 1))],
  };
}
