import { readAtOf } from "../readMarks";
import type { Comment, Relation, RelationType, TimelineEvent } from "../store/events";
import { select, store } from "../store/store";
import { personReply } from "./people";

/** What a row of the feed carries. */
export function feedRow(event: TimelineEvent, userId: string) {
  const comments = commentsOf(event.id);
  const readAt = readAtOf(event.id, userId);
  return {
    id: event.id,
    slug: event.slug ?? undefined,
    title: event.title,
    summary: event.summary,
    bodyPreview: event.summary ?? event.body?.slice(0, 400) ?? "",
    mediaPreview: mediaPreview(event.body ?? ""),
    createdAt: event.createdAt,
    eventDate: event.eventDate,
    lastActivityAt: event.lastActivityAt,
    publishedAt: event.publishedAt,
    createdBy: personReply(event.createdById),
    project: projectReply(event.projectId),
    type: store.eventType.get(event.platformTypeSlug ?? "") ?? null,
    submittedByLabel: event.submittedByLabel,
    publishedByLabel: event.publishedByLabel,
    agentEventBindings: event.publishingAgentIds.flatMap((id, index) => {
      const agent = store.agent.get(id);
      if (!agent) return [];
      return { isPrimary: index === 0, agent: { name: agent.name, avatarUrl: agent.avatarUrl } };
    }),
    isUnread: readAt < event.lastActivityAt,
    isScheduledCreate: event.isScheduledCreate,
    commentsPersisted: event.commentsPersisted,
    commentsCount: comments.length,
    unreadCommentsCount: comments.filter(
      (comment) => comment.createdAt > readAt && comment.userId !== userId,
    ).length,
    parentRelations: childRelations(event.id).flatMap(
      ({ id, relationType, titleOverride, peer }) => {
        if (!peer.slug) return [];
        const isRead = readAtOf(peer.id, userId) >= peer.lastActivityAt;
        const { slug, title, summary, eventDate, lastUpdatedAt: updatedAt, lastActivityAt } = peer;
        const childEvent = {
          id: peer.id,
          slug,
          title,
          summary,
          eventDate,
          updatedAt,
          lastActivityAt,
        };
        return { id, relationType, titleOverride, childEvent: { ...childEvent, isRead } };
      },
    ),
  };
}

/** All that the screen of one event shows. */
export function eventDetail(event: TimelineEvent, userId: string) {
  const { organizationId, publishingAgentIds, commentsClosed, closedReason, ...sent } = event;
  return {
    ...sent,
    ...feedRow(event, userId),
    assignee: personReply(event.assigneeUserId),
    parents: parentRelations(event.id).map(({ id, relationType, peer }) => ({
      relationId: id,
      slug: peer.slug,
      title: peer.title,
      relationType,
    })),
    relationGroups: relationGroups(event.id),
  };
}

/** The discussion of an event; reactions are no comments. */
export function commentsOf(eventId: string): Comment[] {
  return select(store.comment, (comment) => comment.eventId === eventId && !comment.reaction);
}

interface PeerRelation extends Relation {
  peer: TimelineEvent;
}

export function childRelations(eventId: string): PeerRelation[] {
  return withPeers(
    select(store.relation, (relation) => relation.parentEventId === eventId),
    (relation) => relation.childEventId,
  );
}

export function parentRelations(eventId: string): PeerRelation[] {
  return withPeers(
    select(store.relation, (relation) => relation.childEventId === eventId),
    (relation) => relation.parentEventId,
  );
}

function withPeers(relations: Relation[], peerId: (relation: Relation) => string): PeerRelation[] {
  return relations
    .sort((one, other) => one.sortOrder - other.sortOrder)
    .flatMap((relation) => {
      const peer = store.event.get(peerId(relation));
      return peer ? { ...relation, peer } : [];
    });
}

function relationGroups(eventId: string) {
  const groups = new Map<RelationType, object[]>();
  for (const { relationType, isPinned, peer } of childRelations(eventId)) {
    const { id, slug, title, summary, eventDate, deadlineAt } = peer;
    const item = { id, slug, title, summary, eventDate, deadlineAt, isPinned };
    groups.set(relationType, [...(groups.get(relationType) ?? []), item]);
  }
  return [...groups].map(([type, items]) => ({ type, items }));
}

function projectReply(projectId: string | null) {
  const project = projectId && store.project.get(projectId);
  if (!project) return null;
  return { slug: project.slug, name: project.name, accentColor: project.accentColor };
}

/** The hosted images of a body, each once; the first nine are sent. */
function mediaPreview(body: string) {
  const images = new Map<string, object>();
  const hosted = /!\[([^\]]*)\]\((\/api\/(chat\/attachments|images)\/(\w+)\/\w+)\)/g;
  for (const [, alt, url, folder, fileId] of body.matchAll(hosted)) {
    const id = `${folder === "images" ? "generated" : "uploaded"}:${fileId}`;
    if (!images.has(id)) images.set(id, { id, url, alt });
  }
  return images.size ? { images: [...images.values()].slice(0, 9), total: images.size } : null;
}
