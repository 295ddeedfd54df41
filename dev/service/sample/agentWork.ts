import { nextTimeOf } from "../cron";
import type { AgentRun, Schedule } from "../store/agents";
import type { Rows } from "../store/store";

const HOUR = 3_600_000;

type RunRow = [
  hoursAgo: number,
  trigger: AgentRun["trigger"],
  status: AgentRun["status"],
  input: string,
  result?: string,
];

const runs: RunRow[] = [
  [
    0.02,
    "manual",
    "running",
    "对比三家竞品这个月的免费额度",
    "A 家每月 300 分钟转写，B 家取消了免费版，C 家不限次数但没有文档功能。",
  ],
  [3, "cron", "success", "更新今天的竞品简报", "今天没有值得注意的更新。"],
  [
    9,
    "comment",
    "success",
    "查一下另外三家在 125% 缩放下的托盘图标",
    "A、C 两家提供了 20 像素的图标，B 家同样发虚。",
  ],
  [27, "cron", "success", "更新今天的竞品简报", "B 家团队版涨价 18%，并取消了五人以下的折扣。"],
  [
    31,
    "webhook",
    "failed",
    "处理来自 GitHub 的新版本通知",
    "GitHub 返回 403：令牌没有读取 releases 的权限。",
  ],
  [50, "im", "success", "林悦在企业微信里问：C 家融资了吗？", "没有公开消息。上一轮是去年九月。"],
];

export function sampleWork(now: number): Rows {
  const at = (hours: number) => new Date(now + hours * HOUR).toISOString();
  const schedule = (id: string, cronExpression: string, taskPrompt: string): Schedule => {
    let lastRunAt: string | null = null;
    let nextRunAt = nextTimeOf(cronExpression, now - 7 * 24 * HOUR);
    while (nextRunAt && Date.parse(nextRunAt) <= now) {
      lastRunAt = nextRunAt;
      nextRunAt = nextTimeOf(cronExpression, Date.parse(nextRunAt));
    }
    return {
      id,
      agentId: "scout",
      cronExpression,
      taskPrompt,
      isEnabled: id !== "schweekly",
      chatSessionId: id === "schdaily" ? "ses02" : null,
      nextRunAt,
      lastRunAt,
      lastRunStatus: "success",
    };
  };
  return {
    schedule: [
      schedule("schdaily", "0 9 * * *", "更新今天的竞品简报，没有变化就只写一句。"),
      schedule("schweekly", "30 17 * * 5", "汇总本周的竞品动态，列出三条以内的建议。"),
      schedule("schwatch", "*/20 8-18 * * 1-5", "检查三家的状态页，只在出现故障时报告。"),
    ],
    agentRun: runs.map(
      ([hoursAgo, trigger, status, input, result = null], index): AgentRun => ({
        id: `run${String(index + 1).padStart(2, "0")}`,
        agentId: "scout",
        trigger,
        status,
        input,
        startedAt: at(-hoursAgo),
        completedAt: status === "running" ? null : at(-hoursAgo + 0.02),
        output: status === "failed" ? null : result,
        error: status === "failed" ? result : null,
        chatSessionId: trigger === "cron" ? "ses02" : null,
        readsUntilDone: status === "running" ? 2 : undefined,
      }),
    ),
    bindingProposal: [
      { id: "bnd1", agentId: "steward", documentId: "handbook", status: "PENDING" },
    ],
    embed: [
      {
        id: "embhelp",
        agentId: "steward",
        name: "官网帮助窗口",
        status: "ENABLED",
        welcomeMessage: "你好，想了解哪个版本的更新？",
        origins: [{ origin: "https://www.qingyu.example" }],
        theme: {
          appearance: "light",
          accentColor: "#304989",
          density: "comfortable",
          fontScale: "md",
          showBranding: true,
        },
        visitorSessions: 128,
      },
      {
        id: "embpartner",
        agentId: "steward",
        name: "Partner portal",
        status: "DRAFT",
        welcomeMessage: null,
        origins: [],
        theme: null,
        visitorSessions: 0,
      },
    ],
  };
}
