/*
 * Supplies the events of daily work on the desktop app: bugs, tasks, releases, reviews and one
 * incident with its progress. sampleEvents completes them for qingyu and the aurora project, the
 * same as the beta launch events, and the two lists are closely linked. The launch plan, number 8,
 * groups 2, 6, 9, 12 and 17 from here, the checklist follows number 9, and the hundredth user
 * milestone points back to number 40. Renumbering a row therefore means changing the relations,
 * and any comment that names it, as well.
 */
import { DAY, image, type SampleEvent, type TimeFromNow } from "./sampleEvent";

/**
 * at gives a timestamp for hours from now. The bug and the copy task use it for deadlines three
 * and two days ahead. The incident, number 7, uses it for its updates, which have to lie after its
 * creation 34.5 hours ago: the entries at 34.3, 33.6 and 33 hours ago come 12, 54 and 90 minutes
 * later, listed oldest first. If n changes, these offsets have to be moved by hand, because they
 * don't follow it.
 */
export function desktopWorkEvents(at: TimeFromNow): SampleEvent[] {
  // Bodies are template literals that hold Markdown, so what should reach the renderer has to
  // survive JavaScript first. A backslash is doubled: \\sum in the formula of markdown-upgrade
  // arrives as \sum. Backticks of code and diagram fences are escaped, or they would end the
  // string. A dollar sign needs no escape unless a brace follows it, so $O(n)$ stays text while
  // ${image(...)} is run and its result inserted. Number 35 has slug null and still gets the id
  // evt35, since ids come from n.
  return [
    {
      n: 2,
      slug: "tray-icon-blurry",
      type: "software-bug",
      title: "Windows 高分屏托盘图标模糊",
      summary: "缩放 150% 时图标发虚，只提供了 16 像素一个尺寸。",
      createdById: "hexin",
      commitmentStatus: "OPEN",
      assigneeUserId: "zhouhang",
      deadlineAt: at(3 * DAY),
      body: `在 ThinkPad X1（2880×1800，缩放 150%）上，托盘图标边缘发虚，红点几乎看不出来。缩放 100% 时正常。

${image("traysharp", "缩放 100%：边缘清晰")}

${image("trayblurry", "缩放 150%：边缘发虚")}

安装包里只有 16 像素的图标，系统把它放大到了 24。带上 20、24、32 三个尺寸应该就够了。

影响范围：报名用户里 43% 的屏幕缩放不是 100%。`,
    },
    {
      n: 6,
      slug: "offline-copy",
      type: "task",
      title: "补齐离线草稿提示文案 (zh/en)",
      summary: "断网、恢复、冲突三种情况，各一句话，两种语言。",
      createdById: "tomas",
      commitmentStatus: "IN_PROGRESS",
      assigneeUserId: "tomas",
      deadlineAt: at(2 * DAY),
      body: `离线草稿能用了，但界面只说「保存失败」，用户会以为文字丢了。需要三句话：

| 情况 | 中文 | English |
|---|---|---|
| 断网 | 已存在这台电脑上，联网后自动保存 | Kept on this computer, saved when you're back online |
| 恢复 | 离线时写的内容已保存 | Your offline changes are saved |
| 冲突 | 有人改过这篇文档，请选择保留哪一份 | Someone changed this document. Choose which version to keep |

苏晴看过语气，还差法务确认「自动」两个字。`,
    },
    {
      n: 7,
      slug: "notification-delay",
      type: "incident",
      title: "通知延迟 12 分钟事故",
      summary: "推送队列被一次批量导入占满，1,840 人晚收到通知，没有丢失。",
      createdById: "chenmo",
      importance: 1,
      tags: ["事故", "推送"],
      updates: [
        {
          title: "发现延迟，开始排查",
          summary: "监控显示队列积压 9.6 万条",
          updateDate: at(-34.3),
        },
        { title: "导入任务改走独立队列", summary: null, updateDate: at(-33.6) },
        { title: "积压清空，恢复正常", summary: "最长延迟 12 分钟，无丢失", updateDate: at(-33) },
      ],
      body: `一次 9 万行的表格导入给每一行都发了通知，推送队列被占满。12 分钟里，1,840 人的通知晚到，没有一条丢失。

\`\`\`mermaid
flowchart LR
  A[批量导入] -->|9 万条| Q[推送队列]
  B[聊天与评论] -->|每分钟 300 条| Q
  Q --> W[四个发送进程]
  W --> U[用户]
\`\`\`

## 时间线

\`\`\`mermaid
timeline
  14.02 : 导入开始
  14.05 : 积压报警
  14.09 : 值班接手
  14.14 : 导入改走独立队列
  14.17 : 积压清空
\`\`\`

## 后续

导入的通知合并成一条，这周内上线。报警从「积压 5 万」降到「最老的一条超过 60 秒」，因为用户感受到的是时间，不是条数。`,
    },
    {
      n: 9,
      slug: "split-view",
      type: "feature-release",
      title: "分屏聊天上线：最多六个窗格",
      summary: "并排看多个对话，拖动标题即可换位置。",
      createdById: "zhouhang",
      body: `现在可以并排打开最多六个对话。按住标题拖动就能换位置，窗格之间的分隔线可以调宽窄。

${image("splittwo", "两个窗格：左边提问，右边对照文档")}

${image("splitfour", "四个窗格：同时跟进四个客户")}

${image("splitsix", "六个窗格：27 寸屏幕上刚好")}

快捷键 \`Ctrl+\\\` 向右拆分，\`Ctrl+1\` 到 \`Ctrl+6\` 切换焦点。下次打开时会恢复上次的布局。`,
    },
    {
      n: 11,
      slug: "markdown-upgrade",
      type: "change",
      title: "升级 Markdown 渲染器，支持中英混排强调",
      summary: "「**重点：**后面」这样的写法不再露出星号。",
      createdById: "zhouhang",
      body: `以前中文标点紧挨着星号时，加粗会失效，比如 \`**注意：**请先保存\`。新的渲染器按中文习惯判断边界，**注意：**这样写现在是对的。

\`\`\`ts
const blocks = splitAtBlankLines(answer);
for (const block of blocks.slice(drawn)) render(block);
\`\`\`

| 文档长度 | 之前 | 现在 |
|---|---:|---:|
| 4 KB | 21 ms | 6 ms |
| 40 KB | 190 ms | 31 ms |

耗时从平方降到线性：每次更新的成本从 $O(n)$ 变成 $O(1)$，整篇就是

$$
T(n) = \\sum_{i=1}^{n} c = c\\,n
$$

旧文档不需要改动，抽查了 200 篇，显示都一致。`,
    },
    {
      n: 12,
      slug: "crash-dashboard",
      type: "task",
      title: "搭建 crash report 看板",
      summary: "按版本和系统分组，每天九点把前三名发到频道。",
      publishingAgentIds: ["scout"],
      commitmentStatus: "DONE",
      assigneeUserId: "zhouhang",
      body: `看板已经可以用了：按版本、系统和调用栈分组，默认显示最近七天。每天早上九点，前三名会发到桌面端频道。

目前排第一的是显卡驱动在休眠唤醒时的崩溃，占全部的 38%，已经有规避办法。

用户邮箱和文件路径在上传前就去掉了，看板里查不到是谁。`,
    },
    {
      n: 17,
      slug: "scroll-jump",
      type: "bug-feedback",
      title: "反馈：动态页加载更多后跳回顶部",
      summary: "三位用户遇到，都发生在图片较多的页面。",
      publishedByLabel: "Tomás Rivera · Cursor",
      commitmentStatus: "DONE",
      body: `三位用户反馈：动态页向下翻，加载出新内容的一瞬间会跳回顶部。

复现方法：把窗口缩到很窄，快速滚到第二页，并且第一页有还没加载完的图片。

原因是图片没有预留高度，加载后整页变长，滚动位置被浏览器重算。给图片固定比例后不再出现。`,
    },
    {
      n: 19,
      slug: "cards-review",
      type: "meeting-record",
      title: "Design review: confirmation cards",
      summary: "One frame, one filled button, and the consequence written above it.",
      createdById: "suqing",
      body: `We looked at the cards in which an agent asks before it acts. Twelve variants went in, one came out: a single frame, what will happen in plain words, one filled button.

@[确认卡片走查录像](bilibili:BV1aurora001)

Decisions:

1. The filled button names the action ("发送给 200 人"), never "OK".
2. Refusing takes one click and needs no reason.
3. A card that was answered stays in place, greyed out, so the conversation still reads well.

Still open: how a card looks in a pane of 300 pixels. 苏晴 brings a proposal next week.`,
    },
    {
      n: 24,
      slug: "audit-log",
      type: "feature-release",
      title: "本机操作审计日志可导出",
      summary: "智能体在电脑上读写过什么、运行过什么，一份文件说清楚。",
      createdById: "zhouhang",
      body: `「设置 → 本机」里新增了导出按钮。日志记录智能体在这台电脑上的每一次读写和命令：时间、会话、谁批准的、结果如何。

文件是每行一条的 JSON，可以直接导入表格。文件内容本身不进日志，只有路径和大小。

默认保留 90 天，超过的自动删除。`,
    },
    {
      n: 29,
      slug: "locale-audit",
      type: "task",
      title: "全量检查英文界面文案",
      summary: "改为随验收清单逐页检查，不再单独立项。",
      createdById: "suqing",
      commitmentStatus: "CANCELLED",
      assigneeUserId: "tomas",
      body: `原计划一次看完全部 1,100 条英文文案。试了一天，发现脱离界面根本判断不了对错：「Open」到底是动词还是形容词，要看它在哪里。

所以取消这个任务。英文检查并入验收清单，每走到一页就顺手看一页。`,
    },
    {
      n: 32,
      slug: "dark-theme",
      type: "feature-release",
      title: "深色主题上线",
      summary: "跟随系统，也可以单独固定；所有正文对比度不低于 4.5:1。",
      createdById: "suqing",
      body: `深色主题来了，默认跟随系统，在设置里也可以固定为一种。

${image("darktheme", "深色主题下的聊天与动态")}

没有用纯黑：长时间阅读时，纯黑底上的白字会有拖影。底色带一点点暖灰，正文对比度都在 4.5:1 以上。`,
    },
    {
      n: 33,
      slug: "sdk-split",
      type: "change",
      title: "把 client SDK 拆成独立包",
      summary: "桌面端和网页版用同一份接口代码，不再各写一遍。",
      createdById: "zhouhang",
      submittedByLabel: "周航",
      body: `登录、刷新令牌和所有接口调用搬进了独立的包，桌面端和网页版都从那里引用。

直接的好处：刷新令牌的并发问题只需要修一次。上个月我们在两个仓库里分别修过，而且修得不一样。

升级时改一行引用即可，函数名没有变。`,
    },
    {
      n: 35,
      slug: null,
      type: "documentation",
      title: "旧版 API 迁移说明",
      summary: "v1 的三个接口在年底关闭，替代方案见正文。",
      createdById: "chenmo",
      body: `v1 还有三个接口在被调用：\`/search\`、\`/upload\` 和 \`/members/export\`。年底关闭，之后返回 410。

搜索和上传在 v2 里有同名接口，参数不变。成员导出改为异步：先建任务，完成后给下载地址。

还在用的有两个内部脚本和一位客户，都已经联系过。`,
    },
    {
      n: 40,
      slug: "kickoff",
      type: "meeting-record",
      title: "桌面端项目启动会",
      summary: "为什么做桌面端，以及第一版明确不做什么。",
      createdById: "linyue",
      body: `为什么做：网页版的重度用户平均开着九个标签页，其中四个是我们。他们要的不是更多功能，而是一个一直在那里、随手就能问的窗口。

第一版不做：多窗口、插件市场的付费、移动端同步设置。

目标只有一个：装上之后第二周，一半以上的人仍然每天打开。`,
    },
  ];
}
