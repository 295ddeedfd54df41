/*
 * Answers which organisations a person belongs to and who their members are. Both switching and
 * listing members first require that the caller belong to the organisation in the path.
 */
import { type Base, refusal } from "../call";
import { organizationsOf } from "../signIns";
import { membershipOf } from "../store/people";
import { select, store } from "../store/store";

/** The calls that answer whatever organisation the client has selected. */
export function serveOrganizations(runtime: Base): void {
  runtime.get("/v1/organizations", (call) => call.json(organizationsOf(call.get("user").id)));

  // Nothing is stored here: the call checks the membership and returns what the client needs to
  // show the organisation. An unknown organisation gives a 404, a known one without membership a
  // 403.
  runtime.post("/v1/organizations/:id/switch", (call) => {
    const organization = store.organization.get(call.req.param("id"));
    if (!organization) throw refusal(404, "组织不存在");
    const { id, displayName, avatarUrl } = call.get("user");
    if (!membershipOf(id, organization.id)) throw refusal(403, "你不是该组织的成员");
    return call.json({ organization, displayName: displayName ?? undefined, avatarUrl });
  });
}

export function serveMembers(web: Base): void {
  web.get("/api/organizations/:id/members", (call) => {
    const organizationId = call.req.param("id");
    if (!membershipOf(call.get("user").id, organizationId)) {
      throw refusal(403, "你不是该组织的成员");
    }
    const members = select(store.membership, (row) => row.organizationId === organizationId);
    return call.json({
      members: members.flatMap(({ userId }) => {
        const user = store.user.get(userId);
        if (!user) return [];
        const { id, email, avatarUrl, displayName } = user;
        return { user: { id, email, avatarUrl }, profile: { displayName } };
      }),
    });
  });
}
