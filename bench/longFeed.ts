import { type Client, dev, signIn, startClient } from "../e2e/client";

const comment = (event: string, index: number) => ({
  record: "comment",
  id: `${event}comment${index}`,
  set: {
    eventId: event,
    body: `第 ${index} 条：**先看数据**，再决定要不要改 \`flag\`。`,
    createdAt: new Date(Date.now() - (1000 - index) * 60_000).toISOString(),
    updatedAt: null,
    editedAt: null,
    userId: "suqing",
    authorAgentId: null,
    parentCommentId: null,
    reaction: null,
  },
});

/** A signed-in client with its feed open, on top of which are `events` that the service has made up. */
export async function startWithFeed(
  events: { id: string; title: string; comments?: number }[],
): Promise<Client> {
  const written = events.map(({ id, title }, index) => {
    const time = new Date(Date.now() - index * 1000).toISOString();
    const set = {
      title,
      slug: id,
      summary: "一句话说明这件事，让人决定要不要打开看。",
      body: "正文",
      organizationId: "qingyu",
      createdById: "suqing",
      status: "PUBLISHED",
      createdAt: time,
      eventDate: time,
      lastActivityAt: time,
      publishedAt: time,
      platformTypeSlug: "task",
      publishingAgentIds: [],
      commentsPersisted: true,
      commentsEnabled: true,
      commentsClosed: false,
      closedReason: null,
    };
    return { record: "event", id, set };
  });
  const comments = events.flatMap(({ id, comments = 0 }) =>
    Array.from({ length: comments }, (_, index) => comment(id, index)),
  );
  await dev({ patch: [...written, ...comments] });
  const client = await startClient();
  await signIn(client);
  await client.page.getByRole("link", { name: "同事圈" }).click();
  await client.page.getByRole("heading", { name: events[0]?.title }).waitFor();
  return client;
}
