import {
  fetchProjectApprovalStatus,
  type ProjectDecision,
  submitProjectApproval,
} from "@/renderer/client/chats/confirmations";
import { asRecord, trimmedText } from "@/renderer/messages/plainValues";
import {
  type CardReply,
  callForCard,
  generateIdempotencyKey,
  isSuccess,
  reasonOf,
} from "./cardCalls";
import { type CardState, cardState } from "./cardState";

interface RequestState {
  requestId: string;
  proposedSlug: string;
  mode:
    | "pending"
    | "loading"
    | "approved"
    | "rejected"
    | "expired"
    | "not_found"
    | "forbidden"
    | "failed";
  /** What the user wants to say with the decision. */
  note: string;
  error: string | null;
  projectUrl: string | null;
  keys: Record<ProjectDecision["action"], string>;
}

export type ProjectRequest = CardState<RequestState>;

export function projectRequest(requestId: string, proposedSlug: string): ProjectRequest {
  return cardState<RequestState>(`project ${requestId}`, () => ({
    requestId,
    proposedSlug,
    mode: requestId ? "pending" : "not_found",
    note: "",
    error: null,
    projectUrl: null,
    keys: { approve: generateIdempotencyKey(), reject: generateIdempotencyKey() },
  }));
}

/** The page of the new project: as the service names it, else made of its slug. */
function resolveProjectUrl({ body }: CardReply, proposedSlug: string) {
  const project = asRecord(body.project);
  const slug = trimmedText(project?.slug) || proposedSlug;
  return trimmedText(project?.url) || (slug && `/projects/${slug}/timeline`) || null;
}

const settledModes: Record<string, RequestState["mode"]> = {
  PENDING: "pending",
  APPROVED: "approved",
  REJECTED: "rejected",
  FAILED: "failed",
};

export const fetchStatus = (requestId: string) =>
  callForCard((base, auth) => fetchProjectApprovalStatus(base, requestId, auth));

/** Takes over what the service says of the request. */
export function applyStatus(request: ProjectRequest, reply: CardReply) {
  const status = trimmedText(reply.body.status).toUpperCase();
  if (reply.status === 404) return request.change({ mode: "not_found" });
  if (reply.status === 403) return request.change({ mode: "forbidden" });
  const mode = status ? (settledModes[status] ?? "expired") : "pending";
  const { proposedSlug } = request.get();
  const projectUrl = mode === "approved" ? resolveProjectUrl(reply, proposedSlug) : null;
  request.change({ mode, projectUrl });
}

export async function decide(request: ProjectRequest, action: ProjectDecision["action"]) {
  const { requestId, proposedSlug, note, keys } = request.get();
  const decision = {
    requestId,
    action,
    note: note.trim() || undefined,
    idempotencyKey: keys[action],
  };
  request.change({ mode: "loading", error: null });
  const reply = await callForCard((base, auth) => submitProjectApproval(base, decision, auth));

  if (isSuccess(reply)) {
    const isApproved = (reply.body.action ?? action) === "approve";
    const projectUrl = isApproved ? resolveProjectUrl(reply, proposedSlug) : null;
    return request.change({ mode: isApproved ? "approved" : "rejected", projectUrl });
  }
  const reason = reasonOf(reply) || "请求失败";
  if (reply.body.alreadyProcessed || reason === "该请求已处理。") {
    return applyStatus(request, await fetchStatus(requestId));
  }
  if (reply.status === 404 || reason === "请求不存在。") {
    request.change({ mode: "not_found" });
  } else if (reply.status === 403 || reason === "无权处理该请求。") {
    request.change({ mode: "forbidden" });
  } else {
    request.change({ mode: "pending", error: `审批失败：${reason}，可重试` });
  }
}
