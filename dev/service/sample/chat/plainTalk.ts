import { type StoredMessage, says } from "./storedMessage";

/** Conversations of texts, files and cards, in every form in which they have been stored. */
export const plainTalk: Record<string, StoredMessage[]> = {
  ses04: [
    says("预发库迁移到 PostgreSQL 17，帮我拆成能照着做的步骤。"),
    {
      role: "assistant",
      content: "",
      metadata: {
        textSteps: [
          { step: 1, text: "先确认哪些扩展在新版本里还能用。", role: "narration" },
          { step: 2, text: "再看上次演练卡在哪里。", role: "narration" },
          {
            step: 3,
            text: `1. 停掉写入，把预发环境切成只读。
2. 去掉 \`pg_stat_legacy\` 扩展，上次就卡在这里。
3. 用 \`pg_upgrade --link\` 迁移，约 30 分钟。
4. 跑一遍冒烟测试，再恢复写入。

任何一步失败，都从副本恢复，不在原库上修。`,
            role: "final",
          },
        ],
      },
    },
  ],
  ses05: [
    says(
      "把这段翻译成中文：Either party may terminate this agreement with thirty days' written notice.",
    ),
    { role: "assistant", content: "任何一方均可提前三十日书面通知对方终止本协议。" },
    { role: "user", content: [{ type: "text", text: "口语一点，给同事看的。" }] },
    {
      role: "assistant",
      content: [
        { type: "text", text: "哪一方想结束合作，提前三十天写封信说一声就行。" },
        { type: "text", text: "\n\n正式签字的版本请用上一句。" },
      ],
    },
  ],
  ses06: [
    {
      role: "user",
      content: "上周发你的报名数据在这里。",
      metadata: { attachmentIds: ["betasignups"] },
    },
    { role: "assistant", content: "收到，共 12 天的数据，报名在第 8 天达到高峰。" },
    {
      role: "user",
      content: "看看这两张截图，新图标在哪种缩放下更清楚？数据也附上了。",
      attachments: [
        {
          url: "/api/chat/attachments/trayblurry/file",
          fileName: "tray-150-old.png",
          mimeType: "image/png",
        },
        {
          url: "/api/chat/attachments/trayfixed/file",
          fileName: "tray-150-new.png",
          mimeType: "image/png",
        },
        {
          url: "/api/chat/attachments/betasignups/file",
          fileName: "beta-signups.csv",
          mimeType: "text/csv",
        },
      ],
    },
    {
      role: "assistant",
      content: "第二张。边缘落在整像素上，红点也能看清；第一张是 16 像素放大来的，所以发虚。",
    },
  ],
  ses07: [
    says("今天有哪些事在等我确认？"),
    {
      role: "assistant",
      content: "有两件事等你决定，另外列出了相关的动态。",
      metadata: {
        structuredCards: [
          {
            cardType: "zavik-project-approval",
            uniqueKey: "project:prq01",
            payload: {
              requestId: "prq01",
              proposedName: "客服答案助手",
              proposedSlug: "answer-desk",
              description: "通话中三秒内递上正确答案",
            },
          },
          {
            cardType: "zavik-communication-preview",
            uniqueKey: "evt16",
            payload: { eventId: "evt16", messagePreview: "您好，青屿桌面端 Beta 已为您开放。" },
          },
          {
            cardType: "zavik-resource-list",
            uniqueKey: "list:beta",
            payload: {
              kind: "events",
              title: "和 Beta 有关的动态",
              items: [
                { label: "Beta 发布计划", href: "/events/beta-launch-plan", id: "evt08" },
                {
                  label: "Beta QA checklist / 验收清单",
                  href: "/events/qa-checklist",
                  id: "evt30",
                },
                { label: "Renew code signing certificate", href: "/events/signing-certificate" },
              ],
            },
          },
        ],
      },
    },
  ],
  ses12: [
    says("电脑在线吗？"),
    { role: "assistant", content: "现在离线。这个对话没有打开远程控制，手机上不能替你批准操作。" },
  ],
  ses13: [
    says("Sort these handover notes by what was forgotten."),
    {
      role: "assistant",
      content:
        "Most often: a person waiting for a call back (9 of 24), then a machine left in manual mode (6).",
    },
  ],
  ses14: [
    says("第三批传感器偏高 1.8 度，旧数据怎么办？"),
    {
      role: "assistant",
      content: "先标记，不要直接减 1.8：偏差在低温时更大。等换货后用同一组对照重测一次。",
    },
  ],
};
