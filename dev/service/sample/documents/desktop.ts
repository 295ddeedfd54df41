/*
 * Holds the documents about the desktop app, which sampleDocuments completes for qingyu. Guides
 * for running the project sit in auroraroot and writing or design rules in its child folder
 * auroradesign, so both ids have to exist in the folder list. None states a published flag, so
 * they come out as published when last updated.
 */
import type { SampleDocument } from "../documents";

/**
 * Bodies are Markdown inside template literals, so their lines start at the left edge: indentation
 * would become part of the text. A backtick in the text needs a backslash before it. In the
 * shortcut table three backslashes precede a backtick: the first two give one visible backslash,
 * the third keeps the backtick from ending the literal.
 */
export const desktopDocuments: SampleDocument[] = [
  {
    slug: "release-playbook",
    title: "桌面端发布手册",
    summary: "从冻结到回滚，一次发布的每一步由谁来做。",
    folderId: "auroraroot",
    authorUserId: "zhouhang",
    hoursAgo: 3,
    body: `这份手册只回答三个问题：现在能不能发，谁按按钮，出了事怎么退。

## 发布前

- 代码在发布日前三天冻结，之后只修会丢内容或打不开的问题。
- 验收清单在 Windows 和 macOS 上各走一遍，全部打勾。
- 更新说明写给用户看，不写内部编号。

## 发布

值班的人在上午十点按下发布。第一批 20 人，观察两小时：崩溃率低于 0.5%，登录成功率高于 99%，才放下一批。

不在周五发布，也不在长假前一天发布。

## 回滚

任何一个指标不达标，值班的人直接退回上一版，不需要等别人同意。退回只要一条命令：

\`\`\`sh
npm run release -- --rollback
\`\`\`

退回之后一小时内，在动态里发一条事故说明：发生了什么，影响了谁，现在是什么状态。原因可以晚点写。`,
  },
  {
    slug: "shortcut-map",
    title: "快捷键对照表",
    summary: "Windows 与 macOS 的全部快捷键。",
    folderId: "auroraroot",
    authorUserId: "tomas",
    hoursAgo: 31,
    body: `两个系统尽量一致，只把 \`Ctrl\` 换成 \`⌘\`。新增快捷键前先查这张表，避免冲突。

| 动作 | Windows / Linux | macOS |
|---|---|---|
| 新对话 | \`Ctrl+N\` | \`⌘N\` |
| 搜索 | \`Ctrl+K\` | \`⌘K\` |
| 向右拆分窗格 | \`Ctrl+\\\` | \`⌘\\\` |
| 切换窗格 | \`Ctrl+1\`–\`6\` | \`⌘1\`–\`6\` |
| 停止回答 | \`Esc\` | \`Esc\` |
| 设置 | \`Ctrl+,\` | \`⌘,\` |

输入法正在选词时，所有快捷键都不生效。这不是缺陷。`,
  },
  {
    slug: "card-guidelines",
    title: "Card guidelines 卡片规范",
    summary: "When an agent may ask, and what the card has to say.",
    folderId: "auroradesign",
    authorUserId: "suqing",
    hoursAgo: 52,
    body: `A card is a question from an agent to a person. If there is nothing to decide, it should be text.

![确认卡片的四个部分](/api/documents/images/cardanatomy/file)

| 部分 | 写什么 | 不写什么 |
|---|---|---|
| 标题 | 将要发生的事 | 「请确认」 |
| 正文 | 影响谁、能否撤销 | 技术细节 |
| 主按钮 | 动作本身：「发送给 200 人」 | 「确定」「OK」 |
| 次按钮 | 「不用了」 | 需要解释的理由 |

一次回答里最多一张需要决定的卡片。两件事就问两次，第二次等第一次有了答案再问。

Cards that were answered stay where they are. They turn grey, and their buttons give way to a sentence: who decided what, and when.`,
  },
  {
    slug: "tone-of-voice",
    title: "中英文案语气",
    summary: "像一位靠谱的同事：先说结果，再说原因。",
    folderId: "auroradesign",
    authorUserId: "suqing",
    hoursAgo: 120,
    body: `像一位靠谱的同事说话：先说结果，再说原因，不道歉两次。

**中文**用「你」，不用「您」；不加感叹号。「保存失败，稍后会自动重试」比「抱歉！出错了！」更让人放心。

**English** uses contractions and sentence case: "Couldn't save. We'll try again." No "please" unless we really ask for a favour.

两种语言分别写，不互相翻译。一句话在中文里是六个字，在英文里就不该是二十个词。`,
  },
];
