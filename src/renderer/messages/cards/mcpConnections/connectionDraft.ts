import {
  commitMcpConnectionDraft,
  fetchMcpConnectionDraftStatus,
  type McpAccess,
  type McpConnectionCommit,
} from "@/renderer/client/chats/confirmations";
import { MCP_UNATTENDED_LABEL } from "@/renderer/client/mcpAccess/accessRisks";
import { toast } from "@/renderer/kit/toast";
import {
  type CardReply,
  callForCard,
  generateIdempotencyKey,
  isSuccess,
  reasonOf,
} from "../cardCalls";
import type { CardPayloads } from "../cardPayloads";
import { type CardState, cardState } from "../cardState";
import { type Decision, UNKNOWN_OUTCOME } from "../decisions";

interface DraftState {
  sessionId: string | null;
  batchId: string;
  /** "unknown": what was confirmed may have been enabled. */
  mode: "pending" | "loading" | "unknown" | "done" | "expired";
  /** In the order in which they were ticked; null when it is not known what was enabled. */
  selectedItemIds: string[] | null;
  placement: McpConnectionCommit["placement"];
  access: McpAccess;
  error: string | null;
  idempotencyKey: string;
}

type Choice = Pick<DraftState, "selectedItemIds" | "placement" | "access">;

type ConnectionDraft = CardState<DraftState>;

export function connectionDraft(
  sessionId: string | null,
  payload: CardPayloads["mcp-connection-draft"],
): ConnectionDraft {
  const { batchId, expiresAt, items, placementDefault } = payload;
  return cardState<DraftState, Decision<Choice>>(`draft ${sessionId} ${batchId}`, (sent) => {
    const open = Date.parse(expiresAt) <= Date.now() ? "expired" : "pending";
    return {
      sessionId,
      batchId,
      mode: sent ? "unknown" : open,
      selectedItemIds: items.filter((item) => item.selectedDefault).map(({ itemId }) => itemId),
      placement: placementDefault,
      access: {
        visibilityScope: "SELF",
        discoverability: "PRIVATE",
        credentialMode: "SHARED",
        allowUnattended: true,
        subjectUserIds: [],
        subjectAgentIds: [],
      },
      ...sent?.content,
      error: sent ? UNKNOWN_OUTCOME : null,
      idempotencyKey: sent?.idempotencyKey ?? generateIdempotencyKey(),
    };
  });
}

export function fetchStatus({ sessionId, batchId }: DraftState) {
  return callForCard(async () => {
    if (sessionId) return fetchMcpConnectionDraftStatus(sessionId, batchId);
  });
}

/** Takes over that a draft has been taken up elsewhere, can't be any more, or still can. */
export function applyStatus(draft: ConnectionDraft, reply: CardReply) {
  const { status, body } = reply;
  const { reason } = body;
  const isVoid = reason === "expired" || reason === "not_found" || status === 410;
  const isOpen = isSuccess(reply) && body.ok === true;
  if (reason === "committed") {
    draft.change({ mode: "done", selectedItemIds: null });
  } else if (isVoid || status === 403) {
    draft.change({ mode: "expired" });
  } else if (!isOpen) {
    return;
  } else if (draft.get().mode === "unknown") {
    draft.change({ mode: "pending", error: null });
  }
  draft.decision.forget();
}

export function tick(draft: ConnectionDraft, itemId: string, ticked: boolean) {
  const others = (draft.get().selectedItemIds ?? []).filter((id) => id !== itemId);
  draft.change({ selectedItemIds: ticked ? [...others, itemId] : others });
}

/** Makes connections of the ticked items, as the card says. */
export async function commit(draft: ConnectionDraft) {
  const { sessionId, batchId, placement, access, idempotencyKey, ...state } = draft.get();
  const selectedItemIds = state.selectedItemIds ?? [];
  if (!sessionId) return;
  draft.change({ mode: "loading", error: null });
  const content: Choice = { selectedItemIds, placement, access };
  const chosen = { selectedItemIds, placement, accessSettings: access, idempotencyKey };
  const reply = await draft.decision.send({ content, idempotencyKey }, () =>
    commitMcpConnectionDraft(sessionId, batchId, chosen),
  );

  const { ok, reason } = reply.body;
  const failure = (reply.status > 0 && reasonOf(reply)) || "确认失败，请重试";
  const isTakenUpElsewhere = reason === "committed";
  if (isTakenUpElsewhere || (isSuccess(reply) && ok === true)) {
    draft.change({ mode: "done", selectedItemIds: isTakenUpElsewhere ? null : selectedItemIds });
    if (placement === "BIND_AGENT") {
      toast.info(
        `已绑定到数字员工。如需定时任务，请在员工页确认「${MCP_UNATTENDED_LABEL}」已开启。`,
      );
    }
  } else if (reply.isLost) {
    draft.change({ mode: "unknown", error: UNKNOWN_OUTCOME });
    applyStatus(draft, await fetchStatus(draft.get()));
    if (draft.get().mode === "pending") draft.change({ error: failure });
  } else if (reply.status === 410 || reason === "expired") {
    draft.change({ mode: "expired" });
  } else {
    draft.change({ mode: "pending", error: failure });
  }
}
