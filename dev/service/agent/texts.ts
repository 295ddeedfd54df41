/** Everything that markdown can do in a chat, in one answer. */
export const richAnswer = `<zavik-private-memory>林悦喜欢先看结论。</zavik-private-memory>**结论：**离线草稿先修，托盘图标其次。下面是依据。

## 影响有多大

| 问题 | 受影响的用户 | 修复需要 |
|---|---:|---:|
| 离线草稿提示 | 36 | 1 天 |
| 托盘图标模糊 | 86 | 半天 |
| ~~动态页跳回顶部~~ | 0 | 已修复 |

- [x] 复现三个问题
- [ ] 补齐中英文提示
- [ ] 换上新图标

中文里的强调要紧贴标点：**“一定要保存”**这句话，用户*听得懂*，也***记得住***。

> She said: "I don't need a better search. I need my people to not have to search."

行内代码是 \`draft.save()\`，整段代码是：

\`\`\`ts
async function saveDraft(draft: Draft): Promise<void> {
  await keepOnDisk(draft);
  if (isOnline()) await upload(draft);
}
\`\`\`

每次保存的成本是 $O(1)$，一天下来：

$$
\\text{cost} = \\sum_{i=1}^{n} \\frac{s_i}{b} \\approx 1.2\\,\\text{s}
$$

\`\`\`mermaid
flowchart LR
  写下文字 --> 存到电脑
  存到电脑 --> 联网{联网了吗}
  联网 -->|是| 上传
  联网 -->|否| 等待
  等待 --> 联网
\`\`\`

\`\`\`echarts
{"title":{"text":"每天丢失的草稿"},"tooltip":{},"xAxis":{"type":"category","data":["周一","周二","周三","周四","周五"]},"yAxis":{"type":"value"},"series":[{"type":"line","smooth":true,"data":[5,4,4,1,0]}]}
\`\`\`

![新图标在 150% 缩放下的样子](/api/chat/attachments/trayfixed/file)

相关内容：[桌面端周会](/events/desktop-weekly-sync)、[发布手册](/docs/release-playbook)、电脑上的 [README.md](./README.md)。`;

const sentences = [
  "先写下用户遇到的事，再写我们打算怎么办；顺序反过来，读的人会以为我们在找理由。",
  "一个数字如果不会改变决定，就不必出现在报告里，它只会让重要的那个更难找到。",
  "把最坏的情况说在前面，剩下的讨论会变得轻松，也没有人需要在最后一页道歉。",
  "Small steps are easier to undo, so they need fewer meetings before anybody dares to take them.",
  "如果两个人对同一句话有两种理解，问题在句子里，不在人身上，改句子比开会便宜。",
];

/** Two hundred numbered paragraphs, about 40 KB. */
export function longAnswer(): string {
  return Array.from({ length: 200 }, (_, index) => {
    const first = sentences[index % sentences.length];
    const second = sentences[(index * 3 + 1) % sentences.length];
    return `${index + 1}. ${first}${index % 2 ? "" : second}`;
  }).join("\n\n");
}
