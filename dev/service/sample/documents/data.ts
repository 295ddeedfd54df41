/*
 * Holds the documents of the data platform, which sampleDocuments completes for qingyu. They share
 * the tideroot folder and one author, and state no published flag, so they come out as published.
 */
import type { SampleDocument } from "../documents";

/**
 * The table in the retention entry shows the periods in force, 30, 90 and 30 days. The
 * retention-policy event repeats them in its column of current values, so a change here needs the
 * same change there.
 */
export const dataDocuments: SampleDocument[] = [
  {
    slug: "event-schema",
    title: "Event schema 说明",
    summary: "上报事件的字段、命名和版本规则。",
    folderId: "tideroot",
    authorUserId: "chenmo",
    hoursAgo: 76,
    body: `所有上报事件共用一个外壳，业务字段放在 \`data\` 里。

\`\`\`json
{
  "name": "document.saved",
  "version": 2,
  "at": "2025-03-01T08:00:00.000Z",
  "actor": "u_8f21",
  "data": { "documentId": "d_1024", "offline": true }
}
\`\`\`

名字用「对象.过去式动词」，全部小写。改字段含义时升 \`version\`；只加字段不用升。

\`actor\` 是脱敏后的编号。邮箱、姓名、文件路径一律不准出现在 \`data\` 里，入库前会再检查一遍。`,
  },
  {
    slug: "runbook-etl",
    title: "ETL runbook",
    summary: "What to do when the nightly import is late.",
    folderId: "tideroot",
    authorUserId: "chenmo",
    hoursAgo: 200,
    body: `The nightly import starts at 02:00 and should be done by 05:30. If the seven o'clock report is missing, start here.

1. Look at the dashboard "Nightly". Red means failed, amber means still running.
2. A failed step can be run again on its own. It is safe to run twice.
3. 如果是上游停机，先在频道里说一声，再等它恢复。不要手工补数。

只有一种情况需要叫醒人：连续两晚失败。电话在值班表里。`,
  },
  {
    slug: "retention",
    title: "数据保留策略",
    summary: "每类数据留多久，到期怎么删。",
    folderId: "tideroot",
    authorUserId: "chenmo",
    hoursAgo: 340,
    body: `| 数据 | 保留 | 到期后 |
|---|---|---|
| 访问日志 | 30 天 | 自动删除 |
| 操作审计 | 90 天 | 归档一年 |
| 已删除的文档 | 30 天 | 彻底删除 |

删除任务每天凌晨四点运行。删除动作本身会留下记录：删了多少条，最早和最晚的时间。

调整方案正在审批，通过之前以这张表为准。`,
  },
];
