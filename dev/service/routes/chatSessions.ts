/*
 * Lists, opens, starts and changes a user's own conversations, and takes uploads for them.
 * Ownership is decided in isOwn: the list uses it as a filter, and sessionOf as a check that the
 * routes for cards and the opening of a chat rely on too. Sessions pass through sessionReply on
 * the way out, so the stored row isn't sent as it is.
 */
import { type Base, bodyOf, type Call, recordOf } from "../call";
import { createSession, messagesOf, sessionReply } from "../chatSessions";
import { pageOf } from "../paging";
import type { ChatSession } from "../store/chat";
import { select, store, timeOfChange } from "../store/store";
import { addressOf, keepUpload } from "../uploads";

const PAGE = 50;

export function serveChatSessions(runtime: Base, web: Base): void {
  runtime.get("/v1/chat/sessions", (call) => {
    const { cursor, limit } = call.req.query();
    // Archived sessions are missing from the list, but sessionOf doesn't look at that flag, so
    // they can still be opened by id and brought back.
    const sessions = select(
      store.chatSession,
      (session) => isOwn(call, session) && !session.archived,
    );
    // A missing limit or one that isn't a number becomes NaN, which falls back to PAGE, as does 0.
    const page = pageOf(sessions, (row) => row.updatedAt, Number(limit) || PAGE, cursor);
    return call.json({
      sessions: page.rows.map(sessionReply),
      nextCursor: page.nextCursor,
      hasMore: page.nextCursor !== null,
    });
  });

  runtime.post("/v1/chat/sessions", async (call) => {
    const { title, boundHostId, originClientPlatform, agentId } = await bodyOf<ChatSession>(call);
    // The agent is looked up while the argument is built, so an id that recordOf refuses stops the
    // request before a session exists.
    const session = createSession({
      organizationId: call.get("organization").id,
      userId: call.get("user").id,
      title: title ?? null,
      boundHostId: boundHostId ?? null,
      originClientPlatform: originClientPlatform ?? null,
      agentId: agentId ? recordOf(call, store.agent, agentId).id : null,
    });
    return call.json({ session: sessionReply(session) });
  });

  runtime.get("/v1/chat/sessions/:id", (call) => {
    const session = sessionOf(call);
    return call.json({
      session: sessionReply(session),
      messages: messagesOf(session.id).map(({ sessionId, ...message }) => message),
    });
  });

  runtime.patch("/v1/chat/sessions/:id", async (call) => {
    const session = sessionOf(call);
    const { title, archived, remoteControlEnabled } = await bodyOf<ChatSession>(call);
    session.title = title ?? session.title;
    session.archived = archived ?? session.archived;
    session.remoteControlEnabled = remoteControlEnabled ?? session.remoteControlEnabled;
    // updatedAt is the key by which the list is paged, so a new title affects the session's place
    // there, while archiving or switching remote control doesn't.
    if (title !== undefined) session.updatedAt = timeOfChange();
    return call.json({});
  });

  web.post("/api/chat/attachments", async (call) => {
    const file = await keepUpload(call, "chatAttachment", "everything");
    const { id, fileName, mimeType, bytes } = file;
    const sizeBytes = bytes.length;
    return call.json({ attachment: { id, url: addressOf(file), fileName, mimeType, sizeBytes } });
  });

  // Answers on both bases without reading or keeping what was sent.
  for (const base of [runtime, web]) base.post("/v1/feedback", (call) => call.json({}));
}

/**
 * The id comes from the address unless the caller passes one, as the bootstrap route does with its
 * query parameter.
 */
export function sessionOf(call: Call, id = call.req.param("id")): ChatSession {
  const session = recordOf(call, store.chatSession, id);
  // Somebody else's conversation looks like one that isn't there.
  return isOwn(call, session) ? session : recordOf(call, store.chatSession, undefined);
}

/**
 * Both must match: a conversation that the same user has in another organisation doesn't count as
 * their own here.
 */
function isOwn(call: Call, session: ChatSession): boolean {
  return (
    session.userId === call.get("user").id && session.organizationId === call.get("organization").id
  );
}
