import { useMemo, useState } from "react";
import { listRuntimeAgentRuns } from "@/renderer/client/agents/agentRuns";
import { listAgentSchedules } from "@/renderer/client/agents/agentSchedules";
import {
  connectionsPath,
  createAgent,
  createFreshAgentChatSession,
  deleteAgent,
  saveAgent,
} from "@/renderer/client/agents/agents";
import { getDesktopAgentSessionsState } from "@/renderer/client/chats/chatSessionsStore";
import { type Mine, useDraft } from "@/renderer/client/draft";
import { buildChatPath } from "@/renderer/client/links/inAppPaths";
import { useOnward } from "@/renderer/client/links/onward";
import { useLoaded } from "@/renderer/client/loading";
import { mergeRows } from "@/renderer/client/mergedText";
import { readNow } from "@/renderer/client/patience";
import { servicePath } from "@/renderer/client/servicePaths";
import { inMemberOrder, memberSignal } from "@/renderer/client/session/memberScope";
import { useAction } from "@/renderer/kit/action";
import {
  hasUnsavedText,
  isAskedToLeave,
  leaveBy,
  letGoBy,
  useLeaveGuard,
} from "@/renderer/kit/leaving";
import { toast } from "@/renderer/kit/toast";
import {
  type AgentFormValues,
  agentSavePayload,
  hasUnfinishedPrompt,
  snapshotKey,
  startValues,
  validationMessage,
  withStoredKey,
} from "./agentFormValues";
import { parseSuggestedPrompts } from "./agentRecord";
import { readCursorCloud } from "./cursorCloud";
import { failureText } from "./failureText";
import { type EditableAgent, loadAgentValues } from "./loadDesktopAgentEditor";
import { useCursorModels } from "./useCursorModels";
import { useMcpConnections } from "./useMcpConnections";

const CHAT_FAILURE = "无法打开数字员工对话，请稍后重试。";

/**
 * An agent that is edited: its values, and what can be done with them. One without an id is made by
 * its first save.
 */
export function useAgentForm({ initialData, facts, readOnly }: EditableAgent) {
  const goOn = useOnward();
  const record = useMemo(() => startValues(initialData), [initialData]);
  const draft = useDraft(`agent ${initialData.id}`, record, snapshotKey, { cursorApiKey: "" });
  const { id } = draft.saved;
  useLeaveGuard(hasUnfinishedPrompt(draft.value));
  const [failure, setFailure] = useState<string | null>(null);
  const connections = useMcpConnections(draft.change);
  const cursorModels = useCursorModels(draft.value);
  // Settings that Cursor can't work with are written anew, whether somebody has changed them or not.
  const isBroken = Boolean(record.cursorCloud) && !readCursorCloud(initialData.toolsConfig);
  const isDirty = draft.isChanged || isBroken;
  const work = useAction();
  const chat = useAction();

  const schedules = useLoaded(id || null, () => listAgentSchedules(id));
  const runs = useLoaded(id || null, () => listRuntimeAgentRuns(id));

  /** Does one thing at a time, and says how it has ended. */
  async function finish(act: () => Promise<unknown>, done: string, refused: string) {
    setFailure(null);
    const member = memberSignal();
    return work.run(async () => {
      try {
        await act();
      } catch (error) {
        // Nobody is there any more who wants to know.
        if (member.aborted) return;
        const reason = failureText(error, refused);
        setFailure(reason);
        toast.error(reason);
        return;
      }
      toast.success(done);
    });
  }

  /** Saves what was typed, and leaves the rest of the agent as it is by now. */
  async function store(mine: Mine<AgentFormValues>, typed: AgentFormValues) {
    const ordered = memberSignal();
    const probed = await connections.probedTools();
    ordered.throwIfAborted();
    return inMemberOrder(connectionsPath(id), async () => {
      const now = id ? await readNow(() => loadAgentValues(id)) : null;
      const values = mine(now ?? draft.saved);
      // Half a suggestion is known here alone.
      values.suggestedPrompts = mergeRows(
        parseSuggestedPrompts(typed.suggestedPrompts),
        typed.suggestedPrompts,
        parseSuggestedPrompts(values.suggestedPrompts),
      );
      const payload = agentSavePayload(values, probed);
      if (id) await saveAgent(id, payload);
      else values.id = await createAgent(payload);
      return withStoredKey({ ...values, mcpToolAllowlists: payload.mcpToolAllowlists });
    });
  }

  async function save() {
    if (readOnly) return;
    const missing = validationMessage(draft.value);
    if (missing) return toast.error(missing);
    if (!isDirty) return;
    const send = async () => {
      let isOnTheWay = false;
      let next = "/plugins";
      await draft.save(async (mine, typed) => {
        const saved = await store(mine, typed);
        if (!id && saved.id) next = servicePath`/plugins/experts/${saved.id}`;
        // The question ends with the unsaved text.
        isOnTheWay = isAskedToLeave();
        return saved;
      });
      // Whoever has typed on meanwhile is not done yet.
      if (!isOnTheWay && !hasUnsavedText()) goOn(next);
    };
    await finish(send, id ? "数字员工已保存" : "数字员工已创建", "操作失败");
  }

  async function remove() {
    const send = async () => {
      await deleteAgent(id);
      // Nothing that was typed for it has a place any more.
      await letGoBy(() => goOn("/plugins"));
    };
    await finish(send, "数字员工已删除", "删除失败");
  }

  /** Opens a new chat with the agent. */
  async function openChat() {
    const member = memberSignal();
    const open = () =>
      leaveBy(async () => {
        const sessionId = await createFreshAgentChatSession(id);
        if (!sessionId) return void toast.error(CHAT_FAILURE);
        getDesktopAgentSessionsState().requestReload();
        goOn(buildChatPath(sessionId));
      });
    await chat.run(async () => {
      try {
        await open();
      } catch (error) {
        if (!member.aborted) toast.error(failureText(error, CHAT_FAILURE));
      }
    });
  }

  const editLabel = isDirty ? "保存修改" : "保存";
  return {
    saved: draft.saved,
    values: draft.value,
    change: draft.change,
    connections,
    cursorModels,
    facts,
    readOnly,
    /** Saves or deletes. */
    busy: work.busy,
    failure,
    forgetFailure: () => setFailure(null),
    canSave: isDirty && !readOnly && !work.busy,
    saveLabel: id ? editLabel : "创建数字员工",
    save,
    canDelete: id !== "" && !readOnly && !facts.isDefaultChatAgent,
    remove,
    openChat,
    isChatOpening: chat.busy,
    schedules,
    runs,
  };
}

export type AgentFormState = ReturnType<typeof useAgentForm>;
