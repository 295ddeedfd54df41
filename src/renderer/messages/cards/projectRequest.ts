import {
  fetchProjectApprovalStatus,
  type ProjectDecision,
  submitProjectApproval,
} from "@/renderer/client/chats/confirmations";
import { recordOrNull, trimmedText } from "@/renderer/client/serviceRecords";
import { type CardReply, callForCard, isSuccess, reasonOf } from "./cardCalls";
import { type CardState, cardState } from "./cardState";
import { answerKeys, type Decision, UNKNOWN_OUTCOME } from "./decisions";

interface Decided {
  action: ProjectDecision["action"];
  /** What the user wants to say with it. */
  note: string;
}

interface RequestState {
  requestId: string;
  proposedSlug: string;
  mode:
    | "pending"
    | "loading"
    /** The decision may have been carried out. */
    | "unknown"
    | "approved"
    | "rejected"
    | "expired"
    | "not_found"
    | "forbidden"
    | "failed";
  decided?: Decided;
  error: string | null;
  projectUrl: string | null;
  keys: ReturnType<typeof answerKeys>;
}

export type ProjectRequest = CardState<RequestState>;

export function projectRequest(requestId: string, proposedSlug: string): ProjectRequest {
  return cardState<RequestState, Decision<Decided>>(`project ${requestId}`, (sent) => {
    const open = sent ? ("unknown" as const) : ("pending" as const);
    return {
      requestId,
      proposedSlug,
      mode: requestId ? open : "not_found",
      decided: sent?.content,
      error: sent ? UNKNOWN_OUTCOME : null,
      projectUrl: null,
      keys: answerKeys(sent),
    };
  });
}

/** The page of the new project: as the service names it, else made of its slug. */
function resolveProjectUrl({ body }: CardReply, proposedSlug: string) {
  const project = recordOrNull(body.project);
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
  callForCard(() => fetchProjectApprovalStatus(requestId));

/** Takes over what the service says of the request. */
export function applyStatus(request: ProjectRequest, reply: CardReply) {
  const status = isSuccess(reply) && trimmedText(reply.body.status).toUpperCase();
  if (reply.status === 404) return request.change({ mode: "not_found" });
  if (reply.status === 403) return request.change({ mode: "forbidden" });
  if (!status) return;
  const { proposedSlug, ...before } = request.get();
  request.decision.forget();
  const mode = settledModes[status] ?? "expired";
  const projectUrl = mode === "approved" ? resolveProjectUrl(reply, proposedSlug) : null;
  request.change({ mode, projectUrl, error: before.mode === "unknown" ? null : before.error });
}

/** What is unknown is tried again as it was. */
export async function decide(request: ProjectRequest, answer: Decided) {
  const { requestId, proposedSlug, keys, mode, ...before } = request.get();
  const decided = (mode === "unknown" && before.decided) || answer;
  const { action, note } = decided;
  const idempotencyKey = keys[action];
  const decision = { requestId, action, note: note.trim() || undefined, idempotencyKey };
  request.change({ mode: "loading", decided, error: null });
  const reply = await request.decision.send({ content: decided, idempotencyKey }, () =>
    submitProjectApproval(decision),
  );

  if (isSuccess(reply)) {
    const isApproved = (reply.body.action ?? action) === "approve";
    const projectUrl = isApproved ? resolveProjectUrl(reply, proposedSlug) : null;
    return request.change({ mode: isApproved ? "approved" : "rejected", projectUrl });
  }
  const reason = reasonOf(reply) || "请求失败";
  const failure = `审批失败：${reason}，可重试`;
  if (reply.isLost) {
    request.change({ mode: "unknown", error: UNKNOWN_OUTCOME });
    applyStatus(request, await fetchStatus(requestId));
    if (request.get().mode === "pending") request.change({ error: failure });
  } else if (reply.body.alreadyProcessed || reason === "该请求已处理。") {
    request.change({ mode: "pending" });
    applyStatus(request, await fetchStatus(requestId));
  } else if (reply.status === 404 || reason === "请求不存在。") {
    request.change({ mode: "not_found" });
  } else if (reply.status === 403 || reason === "无权处理该请求。") {
    request.change({ mode: "forbidden" });
  } else {
    request.change({ mode: "pending", error: failure });
  }
}
