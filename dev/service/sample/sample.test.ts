/*
 * Checks that the sample data holds together, reading the filled store directly. The first test
 * searches the texts for links and follows them; the second compares ids between tables. Both
 * collect what is missing into a list and expect it to be empty, so a failure names the broken
 * references.
 */
import { expect, test } from "vitest";
import { store } from "../store/store";
import { clientOf } from "../testClient";

const linyue = clientOf("linyue");

test("everything that sample texts point at is there", async () => {
  // A message is searched as JSON, so a link is found however deep it is nested.
  const texts = [
    ...[...store.event.values()].map(({ body }) => body),
    ...[...store.document.values()].map(({ body }) => body),
    ...[...store.comment.values()].map(({ body }) => body),
    ...[...store.message.values()].map((message) => JSON.stringify(message)),
  ].join("\n");

  // The set asks for each file once. With no match at all it would be empty and the loop would
  // prove nothing, which the minimum size rules out.
  const files = new Set(texts.match(/\/api\/[\w/]+\/file/g));
  expect(files.size).toBeGreaterThan(20);
  for (const file of files) {
    // The path is compared along with the status so that a failure shows which file it was.
    expect([file, (await linyue.web(`GET ${file}`)).status]).toEqual([file, 200]);
  }

  const slugs = [...store.event.values(), ...store.document.values()].map(({ slug }) => slug);
  // The pattern takes lowercase letters and hyphens only, so a slug with a digit would be cut
  // short and reported. Events and documents share one list of slugs here.
  const links = [...texts.matchAll(/\/(?:events|docs)\/([a-z-]+)/g)].map(([, slug]) => slug);
  expect(links.filter((slug) => !slugs.includes(slug ?? ""))).toEqual([]);

  const sessions = [...texts.matchAll(/\/agent\?session=(\w+)/g)].map(([, id]) => id ?? "");
  expect(sessions.filter((id) => !store.chatSession.has(id))).toEqual([]);
});

test("records name only records that exist", () => {
  const missing: string[] = [];
  // Empty references are skipped, since an event may have no assignee or project. Anything else
  // that the table lacks is noted as "owner: id".
  const check = (
    owner: string,
    table: Map<string, unknown>,
    ids: (string | null | undefined)[],
  ) => {
    for (const id of ids) if (id && !table.has(id)) missing.push(`${owner}: ${id}`);
  };
  for (const event of store.event.values()) {
    check(event.id, store.user, [event.createdById, event.assigneeUserId]);
    check(event.id, store.project, [event.projectId]);
    check(event.id, store.eventType, [event.platformTypeSlug]);
    check(event.id, store.agent, event.publishingAgentIds);
  }
  for (const agent of store.agent.values()) {
    check(agent.id, store.document, agent.boundDocumentIds);
    check(agent.id, store.modelEndpoint, [agent.modelEndpointId]);
    // Bound events are objects, so their ids are taken out first.
    check(
      agent.id,
      store.event,
      agent.boundEvents.map(({ eventId }) => eventId),
    );
  }
  for (const row of store.notification.values()) {
    check(row.id, store.event, [row.eventId]);
    check(row.id, store.document, [row.documentId]);
  }
  for (const comment of store.comment.values()) {
    check(comment.id, store.comment, [comment.parentCommentId]);
  }
  expect(missing).toEqual([]);
});
