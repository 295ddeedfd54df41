/*
 * Puts the service together from two Hono apps that share one store. Each request passes the
 * checks from `createBase`, then sign-in, then membership, and each stage leaves on the call what
 * the next one reads: the user, then the organization and role. Hono runs handlers in the order
 * they were registered, so the place of a line in `createService` decides which checks stand
 * before a route.
 */
import { Hono } from "hono";
import { createMiddleware } from "hono/factory";
import { HTTPException } from "hono/http-exception";
import { answerOnce } from "./answerOnce";
import { type Base, type Call, isLoopback, refusal } from "./call";
import { logRequests } from "./requestLog";
import { serveAgentMemory } from "./routes/agentMemory";
import { serveAgentSkills } from "./routes/agentSkills";
import { serveAgents } from "./routes/agents";
import { serveAgentTools } from "./routes/agentTools";
import { serveAgentWork } from "./routes/agentWork";
import { serveBootstrap } from "./routes/bootstrap";
import { serveCards } from "./routes/cards";
import { serveChatSessions } from "./routes/chatSessions";
import { serveChatStream } from "./routes/chatStream";
import { serveConnectorCredentials } from "./routes/connectorCredentials";
import { serveDiscussion } from "./routes/discussion";
import { serveDocuments } from "./routes/documents";
import { serveEmbeds } from "./routes/embeds";
import { serveEvents } from "./routes/events";
import { serveFiles } from "./routes/files";
import { serveHosts } from "./routes/hosts";
import { serveLocalCli } from "./routes/localCli";
import { serveLocalCliConnectors } from "./routes/localCliConnectors";
import { serveNotifications } from "./routes/notifications";
import { serveMembers, serveOrganizations } from "./routes/organizations";
import { servePages } from "./routes/pages";
import { servePictures } from "./routes/pictures";
import { servePlugins } from "./routes/plugins";
import { serveRecordings, serveUploads } from "./routes/recordings";
import { serveRelations } from "./routes/relations";
import { serveSignIn } from "./routes/signIn";
import { serveVersion } from "./routes/version";
import { applyRules } from "./rules";
import { readToken } from "./signIns";
import { membershipOf } from "./store/people";
import { fillStore, store } from "./store/store";
import { serveSwitches } from "./switches";

/** The team service: a runtime API and a web application over one store in memory. */
export function createService(): { runtime: Base; web: Base } {
  // Comes first so that the store has its rows before a route can be asked.
  fillStore();
  const runtime = createBase("R");
  const web = createBase("W");

  // Routes from here to the next `use` answer without `requireSignIn`: nobody has a token yet when
  // they open the sign-in page.
  serveSignIn(runtime, web);
  serveVersion(runtime);
  serveUploads(runtime);
  servePictures(web);
  servePages(web);

  // Covers only what is registered below it.
  for (const base of [runtime, web]) base.use(requireSignIn);
  // Needs a user but no organization. Below the membership check, a header that names an
  // organization the user isn't in would block the switch to another one.
  serveOrganizations(runtime);

  // `answerOnce` comes second, so user, organization and role are already set when it runs. All
  // routes below can count on them.
  for (const base of [runtime, web]) base.use(requireMembership, answerOnce);
  serveMembers(web);
  serveEvents(runtime, web);
  serveDiscussion(runtime, web);
  serveRelations(runtime);
  serveDocuments(runtime, web);
  serveFiles(runtime, web);
  serveChatStream(runtime);
  serveChatSessions(runtime, web);
  serveHosts(runtime);
  serveLocalCli(runtime);
  serveRecordings(runtime);
  serveBootstrap(runtime);
  serveCards(runtime);
  serveNotifications(runtime);
  serveLocalCliConnectors(web);
  serveAgents(runtime, web);
  serveAgentTools(web);
  serveAgentMemory(runtime, web);
  serveAgentSkills(runtime, web);
  serveAgentWork(runtime, web);
  serveEmbeds(web);
  servePlugins(runtime);
  serveConnectorCredentials(runtime);
  return { runtime, web };
}

/**
 * The order matters. The host check comes before everything else. The switches are registered
 * before the log and the rules, so calls to them are neither logged nor held by a rule. The log
 * wraps the rules, so an answer made up by a rule passes through it too. `strict: false` treats a
 * path with a trailing slash like the one without.
 */
function createBase(name: "R" | "W"): Base {
  const base: Base = new Hono({ strict: false });
  base.use(requireOwnName, allowEveryOrigin);
  serveSwitches(base);
  base.use(logRequests(name), applyRules);
  base.notFound((call) => call.json({ error: "没有这个地址" }, 404));
  // An exception that brings its own response is sent as it is, and one with only a message
  // becomes JSON with its status. Anything else is printed here, and the client sees a plain 500
  // without details.
  base.onError((error, call) => {
    if (error instanceof HTTPException && error.res) return error.getResponse();
    if (error instanceof HTTPException) return call.json({ error: error.message }, error.status);
    console.error(error);
    return call.json({ error: "服务内部错误" }, 500);
  });
  return base;
}

/**
 * Anybody can let a name of theirs lead to this computer. A web page under that name would pass for
 * one of this service's own and could sign in.
 */
const requireOwnName = createMiddleware(async (call, next) => {
  // Judged by the host in the request's URL: "elsewhere.example:3000" gets 403 even when it leads
  // to this machine.
  if (!isLoopback(call.req.url)) throw refusal(403, "只能以 127.0.0.1 或 localhost 访问");
  await next();
});

/** The client's page may come from a file, whose origin is the text "null". */
const allowEveryOrigin = createMiddleware(async (call, next) => {
  // A preflight ends here with 204, before sign-in, because browsers send it without the token.
  if (call.req.method === "OPTIONS") call.res = new Response(null, { status: 204 });
  else await next();
  // Read after `next`, so the headers go on the final response. Hono turns an error thrown further
  // in into a response before `next` returns, so refusals get them too.
  const { headers } = call.res;
  const origin = call.req.header("origin");
  const asked = call.req.header("access-control-request-headers");
  // The origin is repeated as sent, which also covers "null".
  if (origin) headers.set("Access-Control-Allow-Origin", origin);
  if (asked) headers.set("Access-Control-Allow-Headers", asked);
  headers.set("Access-Control-Allow-Methods", "GET, POST, PUT, PATCH, DELETE, OPTIONS");
  // Without this a page's script can't read the id of the chat session that a stream has just
  // opened.
  headers.set("Access-Control-Expose-Headers", "X-Chat-Session-Id");
  // The answer differs by origin, so a cache mustn't give one origin's copy to another.
  headers.set("Vary", "Origin");
});

const requireSignIn = createMiddleware(async (call, next) => {
  // A missing header becomes an empty token and ends in the same 401 as a bad one.
  const token = readToken(
    "access",
    call.req.header("authorization")?.replace(/^Bearer /, "") ?? "",
  );
  // The token alone isn't enough: its user has to be in the store as well.
  const user = token && store.user.get(token.userId);
  if (!user) throw refusal(401, "请先登录");
  call.set("user", user);
  await next();
});

/** Settles which organisation a call is about; no reply mixes two. */
const requireMembership = createMiddleware(async (call: Call, next) => {
  // Reads the user that `requireSignIn` set, so it can't run before it. The header is only a wish:
  // chenmo asking for harbor has no membership there and gets 403.
  const membership = membershipOf(call.get("user").id, call.req.header("x-organization-id"));
  const organization = store.organization.get(membership?.organizationId ?? "");
  if (!membership || !organization) throw refusal(403, "你不是该组织的成员");
  // Routes take organization and role from here rather than from the header, which hasn't been
  // checked.
  call.set("organization", organization);
  call.set("role", membership.role);
  await next();
});
