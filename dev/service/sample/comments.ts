import type { Comment } from "../store/events";
import { image } from "./events/sampleEvent";

interface SampleComment extends Partial<Omit<Comment, "createdAt" | "eventId">> {
  id: string;
  /** The number of its event. */
  event: number;
  /** Hours after the event was published. */
  after: number;
  body: string;
}

/** From oldest to newest within an event. */
export const sampleComments: SampleComment[] = [
  {
    id: "cmt011",
    event: 1,
    after: 0.5,
    userId: "suqing",
    body: "多窗口推迟的话，通知点开的详情还能单独弹出来吗？设计稿里有两处用到了。",
  },
  {
    id: "cmt012",
    event: 1,
    after: 0.8,
    userId: "zhouhang",
    parentCommentId: "cmt011",
    body: "可以，详情窗口保留。推迟的是第二个完整的主窗口。",
  },
  {
    id: "cmt013",
    event: 1,
    after: 1.6,
    userId: "linyue",
    body: "法务回复了：Beta 协议用现有模板，加一句「数据可随时导出」。周四前签好。",
  },
  {
    id: "cmt014",
    event: 1,
    after: 3.2,
    authorAgentId: "assistant",
    parentCommentId: "cmt011",
    body: `已查看《桌面端周会：Beta 范围与分工》，结论如下：设计稿中有两处使用详情窗口，分别是通知和动态，都不受多窗口推迟的影响。

[继续对话 →](/agent?session=ses01)`,
  },
  {
    id: "cmt021",
    event: 2,
    after: 0.6,
    userId: "zhouhang",
    body: `补上三个尺寸后的效果，左边是 150%，右边是 200%。

${image("trayfixed", "缩放 150% 的新图标")}

${image("traylarge", "缩放 200% 的新图标")}`,
  },
  {
    id: "cmt022",
    event: 2,
    after: 1.4,
    userId: "hexin",
    body: "清楚多了。@[周航](user:zhouhang) 任务栏里的图标也要换吗？@[行研小探 Scout](agent:scout) 帮忙查一下另外三家在 125% 下的做法。",
  },
  {
    id: "cmt023",
    event: 2,
    after: 2.5,
    userId: "suqing",
    body: "红点再大一像素吧，200% 下还是容易漏看。",
  },
  {
    id: "cmt041",
    event: 4,
    after: 2,
    userId: "chenmo",
    body: "支持。卡发出去之前请先核对一遍邮箱，去年有七张寄到了离职同事那里。",
  },
  {
    id: "cmt071",
    event: 7,
    after: 0.4,
    userId: "linyue",
    body: "为什么导入会给每一行都发通知？用户真的需要这 9 万条吗？",
  },
  {
    id: "cmt072",
    event: 7,
    after: 0.7,
    userId: "chenmo",
    parentCommentId: "cmt071",
    body: "不需要。通知挂在「新建记录」上，导入恰好也走这条路。",
  },
  {
    id: "cmt073",
    event: 7,
    after: 1.1,
    userId: "chenmo",
    parentCommentId: "cmt071",
    body: `改成导入结束后只发一条：

\`\`\`ts
if (source === "import") return notifyOnce(importId, rows.length);
\`\`\``,
  },
  {
    id: "cmt074",
    event: 7,
    after: 1.5,
    userId: "zhouhang",
    parentCommentId: "cmt071",
    body: "客户端这边也加一层保护：一分钟内超过 20 条就合并成一条系统通知。",
  },
  {
    id: "cmt075",
    event: 7,
    after: 2.3,
    userId: "linyue",
    parentCommentId: "cmt071",
    body: "两边都做。谢谢，十五分钟内恢复很快。",
  },
  {
    id: "cmt091",
    event: 9,
    after: 1,
    userId: "suqing",
    body: "六个窗格在 13 寸屏上会挤，要不要按宽度限制数量？",
  },
  {
    id: "cmt092",
    event: 9,
    after: 1.9,
    userId: "tomas",
    body: "Works well on my ultrawide. One wish: double-click a divider to make all panes equal.",
  },
  {
    id: "cmt141",
    event: 14,
    after: 0.3,
    userId: "hexin",
    body: "她今天下午已经提了第一条建议：回车发送之前想再看一眼附件。",
  },
  {
    id: "cmt142",
    event: 14,
    after: 1.2,
    userId: "tomas",
    body: "One hundred! Let's send her a handwritten card.",
  },
  { id: "cmt143", event: 14, after: 0.2, userId: "suqing", reaction: "PARTY", body: "" },
  { id: "cmt144", event: 14, after: 0.4, userId: "zhouhang", reaction: "PARTY", body: "" },
  { id: "cmt145", event: 14, after: 0.5, userId: "chenmo", reaction: "THUMBS", body: "" },
  { id: "cmt146", event: 14, after: 0.9, userId: "linyue", reaction: "HEART", body: "" },
  {
    id: "cmt221",
    event: 22,
    after: 1.5,
    userId: "suqing",
    body: "价格旁边写「每月」还是「每人每月」？现在两种都有，建议统一成后一种。",
  },
  {
    id: "cmt411",
    event: 41,
    after: 20,
    userId: "amelia",
    body: "The ethics board meets in two weeks. I'll send you the draft on Monday.",
  },
];
