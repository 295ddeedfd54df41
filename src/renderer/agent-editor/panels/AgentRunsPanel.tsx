import { useState } from "react";
import { useNavigate } from "react-router";
import { ActionError } from "@/renderer/client/ActionError";
import {
  type AgentRun,
  isAgentRunTerminalStatus,
  runAgent,
} from "@/renderer/client/agents/agentRuns";
import { useDraft } from "@/renderer/client/draft";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { buildChatPath } from "@/renderer/client/links/inAppPaths";
import { useFollowed, type useLoaded, useRenewed } from "@/renderer/client/loading";
import { useLocale } from "@/renderer/i18n/locale";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { Field } from "@/renderer/kit/Field";
import { Textarea } from "@/renderer/kit/Textarea";
import {
  AdminResponsiveTable,
  AdminTableActionsCell,
  AdminTableActionsHead,
  AdminTableCell,
  AdminTableHead,
  AdminTableRow,
  AdminTableRowMeta,
} from "../AdminTable";
import { AgentEditEmpty, AgentEditSectionHeading, AgentEditSections } from "../AgentEditSection";
import type { AgentPanelProps } from "./agentPanel";
import { usePanelOrders } from "./panelCalls";
import { AgentRunStatus } from "./runs/AgentRunStatus";
import { RunContextDialog } from "./runs/RunContextDialog";
import { formatAgentRunTriggerLabel, runResult, runTimes } from "./runs/runTexts";

const DEFAULT_INPUT = "手动触发执行";

type LoadedRuns = ReturnType<typeof useLoaded<AgentRun[]>>;

export interface AgentRunsPanelProps extends Omit<AgentPanelProps, "readOnly"> {
  /** Whoever may use the agent may have it work, even if they may not change it. */
  mayUse: boolean;
  /** The whole editor knows them, and counts them. */
  runs: LoadedRuns;
}

/** What an agent has done, and a run by hand. */
export function AgentRunsPanel({ agentId, mayUse, runs }: AgentRunsPanelProps) {
  useRenewed(runs);
  const goesOn = runs.value?.some(({ status }) => !isAgentRunTerminalStatus(status));
  useFollowed(runs, goesOn ?? false);
  const [context, setContext] = useState({ runId: "", isOpen: false });

  return (
    <>
      <AgentEditSections>
        <ManualRun agentId={agentId} readOnly={!mayUse} onRun={runs.reload} />
        <section className="grid grid-cols-1 gap-3">
          <AgentEditSectionHeading
            title="执行历史"
            description="时间线会留存每次执行；送入模型的只是当次上下文，可点「上下文」查看。"
          />
          <LoadedContent
            of={runs}
            empty={runs.value?.length === 0 && <AgentEditEmpty>暂无执行记录</AgentEditEmpty>}
          >
            <AdminResponsiveTable>
              <thead>
                <tr>
                  <AdminTableHead className="@xl:w-24 w-32">触发</AdminTableHead>
                  <AdminTableHead className="w-18">状态</AdminTableHead>
                  <AdminTableHead wideOnly className="w-36">
                    时间
                  </AdminTableHead>
                  <AdminTableHead>结果</AdminTableHead>
                  <AdminTableActionsHead wideWidth="10rem" />
                </tr>
              </thead>
              <tbody>
                {runs.value?.map((run) => (
                  <RunRow
                    key={run.id}
                    run={run}
                    onShowContext={() => setContext({ runId: run.id, isOpen: true })}
                  />
                ))}
              </tbody>
            </AdminResponsiveTable>
          </LoadedContent>
        </section>
      </AgentEditSections>
      <RunContextDialog
        agentId={agentId}
        runId={context.runId}
        open={context.isOpen}
        onClose={() => setContext({ ...context, isOpen: false })}
      />
    </>
  );
}

interface ManualRunProps extends AgentPanelProps {
  onRun(): unknown;
}

function ManualRun({ agentId, readOnly, onRun }: ManualRunProps) {
  const draft = useDraft(`run of ${agentId}`, { input: "" });
  const { input } = draft.value;
  const orders = usePanelOrders(onRun);

  function run() {
    void orders.order(
      "run",
      "执行失败",
      () => runAgent(agentId, input || DEFAULT_INPUT),
      () => {
        draft.reset();
        void onRun();
      },
    );
  }

  return (
    <section className="grid grid-cols-1 justify-items-start gap-3">
      <AgentEditSectionHeading title="立即执行" />
      <Field label="输入（可选）" className="w-full">
        <Textarea
          rows={3}
          value={input}
          placeholder="执行时的输入内容"
          disabled={readOnly || orders.busy}
          onChange={({ target }) => draft.change({ input: target.value })}
        />
      </Field>
      <ActionError error={orders.error} />
      <Button size="sm" busy={orders.busy} disabled={readOnly} onClick={run}>
        立即执行
      </Button>
    </section>
  );
}

function RunRow({ run, onShowContext }: { run: AgentRun; onShowContext(): void }) {
  const { locale } = useLocale();
  const navigate = useNavigate();
  const { label, fullStart } = runTimes(run, locale);
  const { text, isError, snippet } = runResult(run);
  const { chatSessionId } = run;
  const actions = [{ label: "上下文", onSelect: onShowContext }];
  if (chatSessionId) {
    actions.push({ label: "查看对话", onSelect: () => navigate(buildChatPath(chatSessionId)) });
  }
  return (
    <AdminTableRow>
      <AdminTableCell>
        <b>{formatAgentRunTriggerLabel(run.trigger)}</b>
        <AdminTableRowMeta title={fullStart}>{label}</AdminTableRowMeta>
      </AdminTableCell>
      <AdminTableCell>
        <AgentRunStatus status={run.status} />
      </AdminTableCell>
      <AdminTableCell wideOnly title={fullStart}>
        {label}
      </AdminTableCell>
      <AdminTableCell title={text} className={cn(isError && "text-destructive")}>
        {snippet}
      </AdminTableCell>
      <AdminTableActionsCell actions={actions} />
    </AdminTableRow>
  );
}
