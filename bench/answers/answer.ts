const section = (number: number) => `## ${number}. 灰度观察

这一批用户的**崩溃率低于 0.1%。**其中 *Windows* 占一半，**“一定要保存”**这句话，用户听得懂。See [the release notes](https://example.com/notes/${number}) and \`draft.save()\` before you change anything else.

- 离线也能写，**联网后自动同步**；冲突时两份都保留
- Opening a long thread takes 1.${number % 10} s instead of 4 s
- 细节见[发布手册](/docs/release-playbook)第 ${number} 节

| 指标 | 5% 用户 | 对照组 | 变化 |
|---|---:|---:|---|
| 崩溃率 | 0.0${number % 9}% | 0.17% | −53% |
| 首屏时间 | 1.1 s | 1.9 s | **−42%** |

\`\`\`ts
async function saveDraft(draft: Draft, attempt = ${number}): Promise<void> {
  await keepOnDisk(draft); // first here, then there
  if (isOnline()) await upload(draft, { retries: 3 });
}
\`\`\`

如果两个人对同一句话有两种理解，问题在句子里，不在人身上，改句子比开会便宜。先写下用户遇到的事，再写我们打算怎么办。
`;

const numbers = (count: number) => Array.from({ length: count }, (_, index) => index + 1);

const inPieces = (text: string) => text.match(/.{1,48}/gs) ?? [];

/** Answers as they arrive. */
export const answers = {
  /** 40 KB of everything. */
  mixed: inPieces(numbers(60).map(section).join("\n")).slice(0, 860),
  table: inPieces(
    `| 指标 | 5% 用户 | 对照组 | 说明 |\n|---|---:|---:|---|\n${numbers(200)
      .map((row) => `| 指标 ${row} | ${row}.4% | **${row}.7%** | 见[手册](/docs/${row}) |\n`)
      .join("")}`,
  ),
  code: inPieces(
    `\`\`\`sql\n${numbers(400)
      .map((row) => `INSERT INTO notes (id, title) VALUES (${row}, '第 ${row} 节'); -- 见手册\n`)
      .join("")}\`\`\`\n`,
  ),
  notes: inPieces(
    `${numbers(80)
      .map((note) => `这是第 ${note} 个结论，依据见[^${note}]。${note % 4 ? "" : "\n\n"}`)
      .join("")}${numbers(80)
      .map((note) => `[^${note}]: 调查报告第 ${note} 节，https://example.com/report/${note}\n`)
      .join("")}`,
  ),
};

export type AnswerName = keyof typeof answers;
