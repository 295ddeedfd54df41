/*
 * Supplies the events of the data platform: rollouts, migrations, an incident and approvals in
 * different states. sampleEvents completes them for qingyu and the tide project, which no row here
 * replaces. Two of them matter beyond this list: number 15 blocks the signing certificate task,
 * and number 36 has a data dependency on number 20.
 */
import { DAY, type SampleEvent, type TimeFromNow } from "./sampleEvent";

/**
 * at is needed here for the approval records alone, since creation times come from n. It counts in
 * hours, so at(-66) is 66 hours ago and at(-40 * DAY) is forty days ago.
 */
export function dataPlatformEvents(at: TimeFromNow): SampleEvent[] {
  // approvalStatus and approvalRecords are written separately and have to agree: CHANGES_REQUESTED
  // goes with REQUEST_CHANGES, APPROVED with APPROVE. Records also have to be later than their
  // event. Number 15 is created 74.5 hours ago, so its records at 66 and 64 hours ago follow 8.5
  // and 10.5 hours later. A new n for such a row moves the creation but leaves the records where
  // they are.
  return [
    {
      n: 3,
      slug: "gateway-rollout",
      type: "deployment",
      title: "API gateway v2.8 rollout 完成",
      summary: "六个节点全部更新，错误率 0.02%，没有中断。",
      createdById: "chenmo",
      submittedByLabel: "Claude Code",
      body: `六个节点在 40 分钟内依次更新完毕，期间没有中断。更新后一小时的错误率是 0.02%，和之前持平；P95 延迟从 180 ms 降到 126 ms。

延迟下降主要来自连接复用：新版本不再为每个请求重新握手。

\`\`\`sh
kubectl rollout status deployment/gateway -n prod
\`\`\`

旧版本的镜像保留两周。需要回退时把标签改回 \`v2.7.4\` 即可。`,
    },
    {
      n: 15,
      slug: "retention-policy",
      type: "approval-request",
      title: "数据保留策略调整",
      summary: "日志从 30 天改为 180 天；法务要求补充构建日志一栏。",
      createdById: "chenmo",
      approvalStatus: "CHANGES_REQUESTED",
      approvalTargetId: "linyue",
      approvalRecords: [
        {
          id: "apv151",
          action: "REQUEST_CHANGES",
          comment: "构建日志没有写进表里，签名证书的供应商正好要这个数。",
          source: "feed",
          createdAt: at(-66),
          reviewerLabel: "林悦",
        },
        {
          id: "apv152",
          action: "REQUEST_CHANGES",
          comment: "180 天需要在隐私说明里写明用途。",
          source: "endpoint",
          createdAt: at(-64),
          reviewerLabel: "法务审批流",
        },
      ],
      body: `访问日志现在只留 30 天，上个月有两次排查都差了几天。申请改为：

| 数据 | 现在 | 调整后 |
|---|---|---|
| 访问日志 | 30 天 | 180 天 |
| 操作审计 | 90 天 | 365 天 |
| 已删除的文档 | 30 天 | 30 天 |

每月多花约 1,200 元存储费。超过期限的数据由定时任务删除，删除记录本身保留。`,
    },
    {
      n: 20,
      slug: "staging-migration",
      type: "deployment",
      title: "预发库迁移到 PostgreSQL 17",
      summary: "周六凌晨两点开始，预计 50 分钟，预发环境期间只读。",
      createdById: "chenmo",
      isScheduledCreate: true,
      body: `预发库周六凌晨两点开始迁移，预计 50 分钟。期间预发环境只读，生产不受影响。

上周用一份副本演练过两次：第一次卡在一个旧扩展上，去掉后第二次 38 分钟跑完。

迁移后观察一周，没有问题再排生产库的时间。`,
    },
    {
      n: 25,
      slug: "etl-retry",
      type: "change",
      title: "ETL 重试策略改为指数退避",
      summary: "上游抖动时不再一秒一次地敲门。",
      body: `上游接口短暂不可用时，原来的任务每秒重试一次，反而让它更难恢复。现在的间隔是 2、4、8、16 秒，加上随机的半秒，最多六次。

改动后的第一周，夜间任务的失败从 23 次降到 2 次。两次都是上游停机超过十分钟，本来就该人来看。`,
    },
    {
      n: 27,
      slug: "api-quota",
      type: "incident",
      title: "第三方地图 API 配额耗尽",
      summary: "地址解析停了 47 分钟，原因是缓存键里混入了时间。",
      createdById: "chenmo",
      importance: 2,
      commentsEnabled: false,
      commentsClosed: true,
      closedReason: "事故已复盘，讨论关闭",
      tags: ["事故"],
      body: `下午三点，地图服务返回「配额已用完」，新客户的地址解析停了 47 分钟。

原因是一次重构把当前时间带进了缓存键，缓存等于没有，请求量涨到平时的 30 倍。

当天加购了一份配额恢复服务，随后修正了缓存键。现在配额用到 70% 就会报警。`,
    },
    {
      n: 34,
      slug: "vendor-review",
      type: "approval-request",
      title: "供应商评估：短信通道",
      summary: "三家比较后选择 B 家，到达率 99.3%，单价低两分。",
      createdById: "chenmo",
      approvalStatus: "APPROVED",
      approvalTargetId: "linyue",
      approvalRecords: [
        {
          id: "apv341",
          action: "APPROVE",
          comment: "同意。合同里写明到达率不足 98% 可以解约。",
          source: "feed",
          createdAt: at(-40 * DAY),
          reviewerLabel: "林悦",
        },
      ],
      body: `现在的短信通道晚高峰到达率只有 94%，登录验证码经常要重发。

三家各试了一周，每天一千条。B 家到达率 99.3%，平均 3.1 秒送达，单价还低两分。A 家更快，但不支持海外号码；C 家最便宜，客服只在工作日。

建议签一年，旧通道保留作备用。`,
    },
    {
      n: 36,
      slug: "data-lake",
      type: "milestone",
      title: "数据湖一期验收通过",
      summary: "九个数据源全部接入，日报提前到早上七点。",
      createdById: "chenmo",
      importance: 2,
      body: `一期的九个数据源全部接入，连续 30 天没有漏数，今天通过验收。

最直接的变化：经营日报从上午十一点提前到七点，晨会不用再等。

二期接用户行为数据。它依赖新版数据库的分区功能，所以排在数据库迁移之后。`,
    },
  ];
}
