/*
 * Supplies the events around the beta launch: the plan, its checklist, the approvals it waits for
 * and the news about it. sampleEvents calls the function with its own clock and completes the rows
 * for qingyu and the aurora project. The rows carry no creation time; their number n decides it,
 * while deadlines are worked out here through at. Links between the events are kept outside the
 * rows, in the relations table of sampleEvents.
 */
import { DAY, type SampleEvent, type TimeFromNow } from "./sampleEvent";

/**
 * at takes hours from now, negative for the past, so a number of days has to be multiplied by DAY.
 * Because the deadlines follow the clock of the caller, the plan stays nine days ahead whenever
 * the data is built, which is what its summary promises. The certificate task has its deadline two
 * days in the past and is BLOCKED, so it shows up as overdue.
 */
export function betaLaunchEvents(at: TimeFromNow): SampleEvent[] {
  // The number n has to be unique across the event lists, since the id is made from it, and
  // changing it also moves the event in time: 8 gives evt08, created 39.5 hours ago. Here 8 groups
  // 10 and 30, and 10 is blocked by 15 from the data platform list. The sources of number 13 point
  // to the slugs release-playbook and notification-delay, so renaming either one breaks a link.
  // The PENDING requests carry no approvalRecords, as nobody has decided yet.
  return [
    {
      n: 1,
      slug: "desktop-weekly-sync",
      type: "meeting-record",
      title: "桌面端周会：Beta 范围与分工",
      summary: "Beta 只收六项功能，离线草稿保留，多窗口推迟；发布日不变。",
      createdById: "linyue",
      body: `**出席**：林悦、陈默、苏晴、周航、Tomás；何欣旁听。

## 结论

Beta 只收六项功能：聊天、分屏、动态、知识库、离线草稿、通知。多窗口推迟到正式版，因为它会让登录状态的测试量翻倍，而访谈里只有一位用户主动提到。

发布日不变。代码在前三天冻结，冻结后只修会丢内容或打不开的问题。

## 分工

- [x] 苏晴：确认卡片的最终稿
- [x] 陈默：网关扩容到六个节点
- [ ] 周航：修复 Windows 托盘图标
- [ ] Tomás：补齐离线草稿的中英文提示
- [ ] 林悦：和法务确认 Beta 协议

下周会改到周二上午十点，周一有一半人在客户现场。`,
    },
    {
      n: 4,
      slug: "beta-budget",
      type: "approval-request",
      title: "申请：Beta 用户激励预算 8 万元",
      summary: "200 位用户，完成三次反馈的每人 400 元京东卡。",
      createdById: "suqing",
      approvalStatus: "PENDING",
      approvalTargetId: "linyue",
      body: `想为 Beta 的 200 位用户准备激励：两周内完成三次反馈的，每人一张 400 元京东卡，合计上限 8 万元。

去年内测没有激励，第二周只剩 31% 的人还在填问卷。隔壁团队今年用了同样的办法，第二周留住了 74%。

没有发完的卡退回行政，不转作他用。希望周五之前批复，邀请邮件里要写明规则。`,
    },
    {
      n: 8,
      slug: "beta-launch-plan",
      type: "plan-item",
      title: "Beta 发布计划",
      summary: "九天后面向 200 位用户开放，分三批放量。",
      createdById: "linyue",
      importance: 2,
      deadlineAt: at(9 * DAY),
      commitmentStatus: "IN_PROGRESS",
      assigneeUserId: "linyue",
      body: `面向 200 位用户开放桌面端 Beta，分三批：第一天 20 人，第三天 80 人，第五天放完。每批之间看两个数：崩溃率低于 0.5%，登录成功率高于 99%。

任何一个数不达标就停下，不追进度。回滚由周航决定，不需要开会。

## 还缺什么

代码签名证书、离线提示文案和验收清单都挂在下面。证书是唯一可能卡住日期的一项，供应商答应周四前给答复。`,
    },
    {
      n: 10,
      slug: "signing-certificate",
      type: "task",
      title: "Renew code signing certificate",
      summary:
        "The current one runs out before the beta ends; the renewal waits for a policy decision.",
      createdById: "tomas",
      deadlineAt: at(-2 * DAY),
      commitmentStatus: "BLOCKED",
      assigneeUserId: "tomas",
      importance: 2,
      body: `Our Windows certificate expires in the middle of the beta. Without a new one, SmartScreen warns every tester at install.

The vendor needs proof of how long we keep build logs. That number is part of the retention policy, which is still being revised, so the order can't go out yet.

Fallback: a three-month certificate from the old vendor. It costs more, but needs no new paperwork.`,
    },
    {
      n: 13,
      slug: "release-playbook-done",
      type: "knowledge-outcome",
      title: "《桌面端发布手册》定稿",
      summary: "从冻结到回滚，一次发布的每一步都写清了谁来做。",
      createdById: "zhouhang",
      collections: ["团队手册"],
      sources: [
        { label: "桌面端发布手册", url: "/docs/release-playbook", isPrimary: true },
        { label: "上一版的复盘记录", url: "/events/notification-delay", isPrimary: false },
      ],
      body: `发布手册写完了，Beta 就按它走。它只回答三个问题：现在能不能发，谁按按钮，出了事怎么退。

和旧流程最大的不同是回滚：以前要先找齐三个人，现在值班的人自己就能退回上一版，事后再补说明。

照着做时发现缺了哪一步，请直接改手册，不要另开一份。`,
    },
    {
      n: 14,
      slug: "hundred-users",
      type: "milestone",
      title: "第 100 位 Beta 用户",
      summary: "报名第 11 天，第 100 位用户装上了桌面端。",
      createdById: "linyue",
      importance: 2,
      body: `今天上午，第 100 位用户装上了桌面端：宁波一家渔具外贸公司的客服主管，她的团队有九个人在用网页版。

报名用了 11 天，比预计快一周。61 位来自老客户的推荐，只有 8 位来自广告，所以下一批名额先给推荐来的人。

谢谢入职第一周就回邮件到很晚的何欣。`,
    },
    {
      n: 16,
      slug: "wecom-invite",
      type: "outbound-message-request",
      title: "企业微信群发：Beta 邀请",
      summary: "发给 200 位已报名的客户，等待审批后发送。",
      createdById: "linyue",
      submittedByLabel: "发布管家 Release Steward",
      approvalStatus: "PENDING",
      approvalTargetId: "wecom",
      body: `以下内容将通过企业微信发给 200 位已报名的客户：

> 您好，青屿桌面端 Beta 已为您开放。点击链接即可下载，原来的账号直接登录。使用中遇到任何问题，回复本条消息就能找到我们。

审批在企业微信的管理后台完成，通过后自动发送。`,
    },
    {
      n: 30,
      slug: "qa-checklist",
      type: "plan-item",
      title: "Beta QA checklist / 验收清单",
      summary: "二十项，两个系统各走一遍，全部打勾才能放第一批。",
      createdById: "zhouhang",
      commitmentStatus: "IN_PROGRESS",
      assigneeUserId: "hexin",
      deadlineAt: at(6 * DAY),
      body: `Windows 11 和 macOS 各走一遍，两边都过才打勾。发现问题先建缺陷，再回来写编号。

### 安装与登录

- [x] 全新安装，三分钟内能发出第一条消息
- [x] 从 0.8 升级，会话和草稿都在
- [x] 浏览器登录后自动回到客户端
- [ ] 登录过期后重新登录，回到原来的页面
- [ ] 切换组织，旧组织的内容不再出现

### 聊天

- [x] 回答时断网再恢复，文字不重复也不缺
- [x] 停止回答后可以立刻继续提问
- [ ] 六个窗格同时回答，打字不卡
- [ ] 粘贴 10 MB 的截图
- [x] 长对话滚动到第一条

### 知识库与动态

- [x] 离线写的草稿联网后保存
- [ ] 两个人改同一篇文档，后保存的人看到提示
- [x] 动态加载三页后返回，停在原来的位置
- [x] 评论里提到同事，对方收到通知
- [ ] 勾选任务行后刷新仍然保留

### 系统

- [x] 托盘图标在 100%、150%、200% 缩放下清晰
- [ ] 合上电脑一夜，早上能直接用
- [x] 深色主题下所有弹窗可读
- [ ] 英文界面没有漏译
- [ ] 卸载后不留后台进程`,
    },
  ];
}
