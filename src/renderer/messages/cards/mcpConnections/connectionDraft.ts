import {
  commitMcpConnectionDraft,
  fetchMcpConnectionDraftStatus,
  type McpAccess,
  type McpConnectionCommit,
} from "@/renderer/client/chats/confirmations";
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
import { MCP_UNATTENDED_LABEL } from "./accessRisks";

interface DraftState {
  sessionId: string | null;
  batchId: string;
  mode: "pending" | "loading" | "done" | "expired";
  /** In the order in which they were ticked; null when it is not known what was enabled. */
  selectedItemIds: string[] | null;
  placement: McpConnectionCommit["placement"];
  access: McpAccess;
  error: string | null;
  idempotencyKey: string;
}

type ConnectionDraft = CardState<DraftState>;

export function connectionDraft(
  sessionId: string | null,
  payload: CardPayloads["mcp-connection-draft"],
): ConnectionDraft {
  const { batchId, expiresAt, items, placementDefault } = payload;
  return cardState<DraftState>(`draft ${sessionId} ${batchId}`, () => ({
    sessionId,
    batchId,
    mode: Date.parse(expiresAt) <= Date.now() ? "expired" : "pending",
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
    error: null,
    idempotencyKey: generateIdempotencyKey(),
  }));
}

export function fetchStatus({ sessionId, batchId }: DraftState) {
  return callForCard(async (base, auth) => {
    if (sessionId) return fetchMcpConnectionDraftStatus(base, sessionId, batchId, auth);
  });
}

/** Takes over that a draft has been taken up elsewhere, or can't be any more. */
export function applyStatus(draft: ConnectionDraft, { status, body }: CardReply) {
  const { reason } = body;
  if (reason === "committed") return draft.change({ mode: "done", selectedItemIds: null });
  const isVoid = reason === "expired" || reason === "not_found" || status === 410;
  if (isVoid || status === 403) draft.change({ mode: "expired" });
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
  const chosen = { selectedItemIds, placement, accessSettings: access, idempotencyKey };
  const reply = await callForCard((base, auth) =>
    commitMcpConnectionDraft(base, sessionId, batchId, chosen, auth),
  );

  const { ok, reason } = reply.body;
  const isTakenUpElsewhere = reason === "committed";
  if (isTakenUpElsewhere || (isSuccess(reply) && ok === true)) {
    draft.change({ mode: "done", selectedItemIds: isTakenUpElsewhere ? null : selectedItemIds });
    if (placement === "BIND_AGENT") {
      toast.info(
        `已绑定到数字员工。如需定时任务，请在员工页确认「${MCP_UNATTENDED_LABEL}」已开启。`,
      );
    }
  } else if (reply.status === 410 || reason === "expired") {
    draft.change({ mode: "expired" });
  } else {
    const words = reply.status > 0 && reasonOf(reply);
    draft.change({ mode: "pending", error: words || "确认失败，请重试" });
  }
}
