import type { ToolPart } from "../../store/chat";
import { type StoredMessage, says } from "./storedMessage";

function toolCall(
  toolCallId: string,
  toolName: string,
  input: object,
  result: Partial<ToolPart>,
): ToolPart {
  return {
    type: "dynamic-tool",
    toolCallId,
    toolName,
    input,
    state: "output-available",
    ...result,
  };
}

const weeklySync = {
  title: "桌面端周会：Beta 范围与分工",
  eventUrl: "/events/desktop-weekly-sync",
  type: "meeting-record",
};

const rivalChart = `本周最大的变化是 B 家涨价，下面是五人团队每月的费用：

\`\`\`echarts
{"title":{"text":"五人团队每月费用（元）"},"tooltip":{},"legend":{"bottom":0},"xAxis":{"type":"category","data":["A 家","B 家","C 家","我们"]},"yAxis":{"type":"value"},"series":[{"name":"上月","type":"bar","data":[450,500,390,400]},{"name":"本月","type":"bar","data":[450,590,390,400]}]}
\`\`\`

涨价之后，我们比 B 家便宜三分之一。建议官网定价页加一行对比。`;

/** Conversations in which agents used tools, in every form in which such work has been stored. */
export const toolWork: Record<string, StoredMessage[]> = {
  ses01: [
    says("把这周的 Beta 反馈整理一下，挑出最该先修的。"),
    {
      role: "assistant",
      parts: [
        {
          type: "reasoning",
          text: "先看反馈类的动态，再按影响人数排序。周会已经定了范围，超出范围的要单独标出来。",
        },
        toolCall(
          "call0101",
          "conn_a1b2c3d4e5__events_search",
          { query: "反馈" },
          { output: "找到 3 条：动态页跳回顶部、托盘图标模糊、离线草稿提示" },
        ),
        toolCall(
          "call0102",
          "conn_a1b2c3d4e5__events_search",
          { query: "Beta" },
          { output: "找到 6 条，最近一条是《桌面端周会：Beta 范围与分工》" },
        ),
        toolCall(
          "call0103",
          "conn_a1b2c3d4e5__documents_read",
          { slug: "release-playbook" },
          { output: "代码冻结后只修会丢内容或打不开的问题。" },
        ),
        {
          type: "text",
          text: `最该先修的是**离线草稿的提示**：文字其实没有丢，但用户以为丢了，已经有两位因此停用。

| 反馈 | 影响 | 建议 |
|---|---|---|
| 离线草稿只显示「保存失败」 | 经常断网的团队 | 本周修 |
| 托盘图标模糊 | 43% 的用户 | 本周修 |
| 动态页跳回顶部 | 3 位用户 | 已修复 |

范围以昨天的周会为准：`,
        },
        {
          type: "data-zavik-structured-card",
          id: "event:/events/desktop-weekly-sync",
          data: {
            cardType: "zavik-event",
            uniqueKey: "event:/events/desktop-weekly-sync",
            payload: weeklySync,
          },
        },
      ],
    },
  ],
  ses02: [
    says("本周三家竞品有什么值得注意的更新？"),
    {
      role: "assistant",
      content: `我先看一遍三家的更新日志。${rivalChart}`,
      metadata: {
        toolTrace: {
          steps: [
            {
              text: "我先看一遍三家的更新日志。",
              dynamicToolCalls: [
                {
                  toolCallId: "call0201",
                  toolName: "conn_a1b2c3d4e5__web_search",
                  input: { query: "B 家 团队版 价格" },
                  state: "output-available",
                },
              ],
              dynamicToolResults: [
                {
                  toolCallId: "call0201",
                  output: "团队版由每人 100 元调整为 118 元，本月一日生效。",
                },
              ],
            },
            { text: rivalChart, dynamicToolCalls: [], dynamicToolResults: [] },
          ],
        },
      },
    },
  ],
  ses03: [
    says("Draft the release notes for 0.9. Write for users, not for us."),
    {
      role: "assistant",
      content: `## What's new in 0.9

- **Split view.** Keep up to six conversations side by side.
- **Dark theme.** Follows your system, or stays the way you like it.
- **Offline drafts.** What you write without a connection is kept and saved later.

Fixed: the feed no longer jumps to the top when more entries load.`,
      metadata: {
        toolTrace: {
          steps: [
            {
              text: "Reading the merged changes since 0.8.",
              dynamicToolCalls: [
                {
                  toolCallId: "call0301",
                  toolName: "conn_9f8e7d6c5b__list_pull_requests",
                  input: { repository: "aurora", since: "0.8.0" },
                  state: "output-available",
                },
              ],
              dynamicToolResults: [{ toolCallId: "call0301", outputPreview: "27 merged changes" }],
            },
          ],
        },
      },
    },
  ],
  ses08: [
    says("The feed tests fail about once in ten runs. Find out why."),
    {
      role: "assistant",
      metadata: {
        cliModel: "gpt-5-codex",
        localCliParts: [
          {
            type: "reasoning",
            text: "Run the suite repeatedly first, then look at what the failures share.",
          },
          toolCall(
            "c1",
            "shell",
            { command: "npm test -- feed --repeat 20" },
            { output: "18 passed, 2 failed\n  feedPaging.test.ts: expected 20 rows, got 19\n" },
          ),
          {
            type: "text",
            text: "npm warn config repeat is deprecated",
            metadata: { localCliLog: true },
          },
          {
            type: "text",
            text: "Two events in the fixture share the same time, so their order changes between runs and one of them slips off the page. I gave them distinct times; 50 runs in a row pass now.",
          },
        ],
      },
    },
  ],
  ses11: [
    says("把上周的访问日志拉出来，删掉三十天以前的。"),
    {
      role: "assistant",
      streamStatus: "error",
      parts: [
        toolCall(
          "call1101",
          "conn_a1b2c3d4e5__logs_export",
          { days: 7 },
          { state: "output-error", errorText: "日志服务没有响应（504）" },
        ),
        toolCall(
          "call1102",
          "desktop_shell_run",
          { command: "rm", args: ["-r", "logs/old"] },
          { state: "output-denied", approval: { id: "apr0001" } },
        ),
        { type: "text", text: "导出没有成功，删除也已按你的意思取消。我再试一次导出，这次只取" },
      ],
    },
  ],
};
