import type { Page } from "playwright-core";
import { type Client, dev, signIn, startClient } from "../e2e/client";

const LENGTH = 500;

const said = [
  "先写下用户遇到的事，再写我们打算怎么办。",
  "这次的范围有三项：\n\n- **导出**支持表格\n- 登录页更快\n- `README` 重写",
  "| 项目 | 负责人 |\n|---|---|\n| 导出 | 陈默 |\n| 登录 | 苏晴 |",
];

/** A signed-in client whose user has a chat of five hundred messages, and one without any. */
export async function startWithLongChat(): Promise<Client> {
  const createdAt = (index: number) =>
    new Date(Date.now() - (LENGTH - index) * 60_000).toISOString();
  const session = { organizationId: "qingyu", userId: "linyue", agentId: "assistant" };
  const chat = (id: string, title: string) => ({
    record: "chatSession",
    id,
    set: {
      ...session,
      title,
      createdAt: createdAt(0),
      updatedAt: createdAt(LENGTH),
      executionMode: "zavik_agent",
      remoteControlEnabled: true,
    },
  });
  const messages = Array.from({ length: LENGTH }, (_, index) => ({
    record: "message",
    id: `long${index}`,
    set: {
      sessionId: "longchat",
      role: index % 2 ? "assistant" : "user",
      createdAt: createdAt(index),
      streamStatus: "done",
      parts: [{ type: "text", text: said[index % said.length] }],
    },
  }));
  await dev({ patch: [chat("longchat", "长对话"), chat("emptychat", "空对话"), ...messages] });
  const client = await startClient();
  await signIn(client);
  return client;
}

/** Opens a chat from the rail; answers how long it takes until `isThere` and nothing blocks. */
export const openChat = (page: Page, title: string, shown: string) =>
  page.evaluate(
    async ([title, shown]) => {
      const start = performance.now();
      document.querySelector<HTMLElement>(`a[title="${title}"]`)?.click();
      while (!document.querySelector(shown)) await new Promise(requestAnimationFrame);
      await new Promise(requestAnimationFrame);
      return performance.now() - start;
    },
    [title, shown] as const,
  );
