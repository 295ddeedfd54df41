/*
 * Supplies the events that concern the company as a whole or its website: customer calls, hiring,
 * goals, pricing and brand. sampleEvents completes them for qingyu with no project, and a row
 * about the website sets projectId to beacon itself, which wins because the row is spread last.
 * Pictures get into a body through the image helper, called while the list is being built.
 */
import { DAY, image, type SampleEvent, type TimeFromNow } from "./sampleEvent";

/**
 * Pairs of image name and alt text, in the order in which the photo wall shows them. That order
 * runs from the morning to the night, as the text around them says, and the title there gives the
 * count of twelve, so adding or moving a photo touches the wording too. as const keeps each pair a
 * tuple of two, which the destructuring into name and alt relies on.
 */
const photos = [
  ["beach01", "到达码头，集合点名"],
  ["beach02", "第一片云散开"],
  ["beach03", "午后的海面"],
  ["beach04", "沙滩上的遮阳伞"],
  ["beach05", "出海的小船"],
  ["beach06", "周航的风筝飞得最高"],
  ["beach07", "灯塔下的合影"],
  ["beach08", "涨潮之前"],
  ["beach09", "日落前十分钟"],
  ["beach10", "太阳碰到海面"],
  ["beach11", "收伞，准备回程"],
  ["beach12", "夜里的海岸线"],
] as const;

/**
 * at turns hours from now into a timestamp. It sets the deadline of homepage-draft, five days
 * ahead, and the time of the decision on rejected-sponsorship. Other rows get their place in time
 * from n alone.
 */
export function companyEvents(at: TimeFromNow): SampleEvent[] {
  // A decision has to fall after the creation of its event, and the two times are set apart from
  // each other. Number 38 is created 150 hours and 72 days ago, about 78 days, and its rejection
  // is dated 76 days ago, so it comes some two days later. Changing n means checking that record
  // again. A null is meant as a value here: interview-notes is a DRAFT with publishedAt null, and
  // untyped-note passes null on as its platformTypeSlug.
  return [
    {
      n: 5,
      slug: "harbour-call",
      type: "record-entry",
      title: "客户电话：海港物流希望离线可用",
      summary: "码头信号差，调度员一天断网四五次，草稿丢过两回。",
      submittedByLabel: "Codex",
      tags: ["客户", "离线"],
      body: `海港物流的调度主管来电，42 分钟。他们有 36 位调度员在码头用我们的网页版，信号一天断四五次。

最疼的一点：断网时写的交接说明会丢。上个月丢过两回，其中一回让一船冷冻货多等了三小时。

他们不需要离线查资料，只要写下的东西一定还在。如果桌面端能做到，愿意让全部调度员参加 Beta。`,
    },
    {
      n: 18,
      slug: "competitor-scan",
      type: "record-entry",
      title: "竞品扫描：三家产品的桌面端策略",
      summary: "两家把网页装进外壳，一家重写；启动时间差了四倍。",
      publishingAgentIds: ["scout"],
      tags: ["竞品", "桌面端", "季度报告"],
      body: `看了三家同类产品的桌面端，都用同一台三年前的笔记本测试。

\`\`\`echarts
{"title":{"text":"冷启动到可以输入（秒）"},"tooltip":{},"xAxis":{"type":"category","data":["A 家","B 家","C 家","我们"]},"yAxis":{"type":"value"},"series":[{"type":"bar","data":[6.8,5.9,1.6,2.3],"barMaxWidth":40}]}
\`\`\`

A、B 两家把网页装进外壳，功能齐全，但启动要六秒左右，用户评论里最常见的词是「卡」。C 家重写了界面，只有聊天和搜索，评分反而最高。

对我们的启发：先保证快，再谈多。完整报告在知识库的「竞品月报」里。`,
    },
    {
      n: 21,
      slug: "homepage-draft",
      type: "task",
      title: "官网首屏文案第二稿",
      summary: "第一稿说了三件事，用户一件也没记住。",
      createdById: "suqing",
      projectId: "beacon",
      commitmentStatus: "OPEN",
      assigneeUserId: "linyue",
      deadlineAt: at(5 * DAY),
      body: `第一稿放给十个人看五秒钟，没有人说得出我们是做什么的。它想同时说三件事：智能体、知识库、团队动态。

第二稿只说一件：**和同事、智能体在同一个地方把事做完。**

副标题等林悦定稿，按钮用「免费试用」，不用「立即体验」。`,
    },
    {
      n: 22,
      slug: "pricing-page",
      type: "change",
      title: "Pricing page: 年付改为默认选项",
      summary: "Annual billing is preselected; the monthly price stays one click away.",
      createdById: "tomas",
      projectId: "beacon",
      body: `The pricing page now opens with annual billing selected. Both prices are shown side by side, so nobody has to do the maths.

两周的对照结果：选择年付的比例从 22% 升到 35%，整体付费率没有变化，退款也没有增加。

月付没有藏起来，切换仍然只要点一下。`,
    },
    {
      n: 23,
      slug: "photo-wall",
      type: "record-entry",
      title: "团建照片墙：十二张海边合影",
      summary: "从早上的码头到夜里的海岸线。",
      createdById: "suqing",
      body: `上周六去了东极岛。二十三个人，两条船，一只风筝。照片按时间排好了，想要原图的找我。

${photos.map(([name, alt]) => image(name, alt)).join("\n\n")}

下次由陈默选地方，他说要去山里。`,
    },
    {
      n: 26,
      slug: "new-member",
      type: "member-joined",
      title: "何欣加入青屿科技",
      summary: "负责桌面端的验收和 Beta 用户支持。",
      createdById: "linyue",
      commentsPersisted: false,
      commentsEnabled: false,
      body: `欢迎何欣。她负责桌面端的验收，也会是 Beta 用户最先联系到的人。

之前在一家医疗软件公司做了五年测试，最得意的一次是在上线前一晚拦下了错位的剂量单位。

座位在窗边，苏晴对面。`,
    },
    {
      n: 28,
      slug: "interview-notes",
      type: "record-entry",
      title: "User interview notes: 五位客服主管",
      summary: "草稿：还差两位的录音没有整理。",
      status: "DRAFT",
      createdById: "linyue",
      publishedAt: null,
      projectId: "beacon",
      body: `五位客服主管，每位 40 分钟。问题只有一个：昨天最烦的一件事是什么。

三位说的是同一件事：同样的问题，三个客服给了三种答案。她们都有知识库，但没有人在接电话时打开它。

Quote to keep: "I don't need a better search. I need my people to not have to search."

（第四、第五位待整理）`,
    },
    {
      n: 31,
      slug: "q2-okr",
      type: "plan-item",
      title: "二季度 OKR 初稿",
      summary: "三个目标，正在征求意见，周五定稿。",
      status: "REVIEWING",
      createdById: "linyue",
      body: `三个目标：

1. 桌面端成为重度用户的默认入口，第二周留存 50%。
2. 数据平台让每个团队早上七点前看到昨天的数。
3. 官网让陌生人五秒内说出我们是做什么的。

每个目标只留两个结果指标。觉得哪个指标会让人做错事，请直接在下面说。`,
    },
    {
      n: 37,
      slug: "brand-refresh",
      type: "record-entry",
      title: "Brand refresh 定稿：新配色与字体",
      summary: "墨蓝做主色，标题用思源黑体，旧素材月底前替换。",
      createdById: "suqing",
      projectId: "beacon",
      body: `新的品牌规范定稿了。主色从亮蓝换成墨蓝，只用在「下一步」上；其余交给黑白灰。

${image("brandcolours", "新配色：墨蓝与五级灰")}

${image("brandtype", "字体：思源黑体与 Inter")}

旧素材月底前换完。对外的演示文稿请从新模板开始，不要在旧文件上改颜色。`,
    },
    {
      n: 38,
      slug: "rejected-sponsorship",
      type: "approval-request",
      title: "展会赞助申请",
      summary: "申请 15 万元赞助秋季软件展，未通过。",
      createdById: "tomas",
      projectId: "beacon",
      approvalStatus: "REJECTED",
      approvalTargetId: "linyue",
      approvalRecords: [
        {
          id: "apv381",
          action: "REJECT",
          comment: "去年同一个展会带来 4 个线索。先把钱花在老客户推荐上，明年再看。",
          source: "feed",
          createdAt: at(-76 * DAY),
          reviewerLabel: "林悦",
        },
      ],
      body: `秋季软件展开放赞助，银牌 15 万元，包含一个 18 平米的展位和一场 20 分钟的演讲。

预计接触 2,000 人，其中三分之一是我们的目标客户。需要四个人在现场三天。`,
    },
    {
      n: 39,
      slug: "untyped-note",
      type: null,
      title: "白板照片整理",
      summary: "会议室白板上的三块内容，擦掉之前先记下来。",
      createdById: "chenmo",
      body: `左边是通知的优先级：人找你 > 你订阅的 > 系统自己说的。中间是苏晴画的卡片流程，已经进了设计稿。

右边写着「为什么是六个？」，没有人记得在问什么。`,
    },
  ];
}
