import { FileText, Link2, Trash2 } from "lucide-react";
import { useEffect } from "react";
import { useNavigate } from "react-router";
import { ActionError } from "@/renderer/client/ActionError";
import {
  type AgentAuthoredDraft,
  bindAgentDocument,
  deleteAuthoredDraft,
  listAuthoredDrafts,
  subscribeAgentDocuments,
} from "@/renderer/client/agents/agentDocuments";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { buildDocumentPath } from "@/renderer/client/links/inAppPaths";
import { useLoaded, useRenewed } from "@/renderer/client/loading";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { formatLocalTime } from "@/renderer/kit/dates";
import { confirm } from "@/renderer/kit/questions";
import {
  AdminResponsiveTable,
  AdminTableActionsCell,
  AdminTableActionsHead,
  AdminTableCell,
  AdminTableHead,
  AdminTableRow,
  AdminTableRowMeta,
} from "../AdminTable";
import { AgentEditEmpty, AgentEditSectionHeading } from "../AgentEditSection";
import type { AgentPanelProps } from "./agentPanel";
import { checkIsBound } from "./bindingLimit";
import { loadMemoryPanelResource, type PanelOrders, usePanelOrders } from "./panelCalls";

/** The documents that an agent has written and nobody has published. */
export function AgentAuthoredDraftsPanel({ agentId, readOnly }: AgentPanelProps) {
  const drafts = useRenewed(
    useLoaded(agentId, () => loadMemoryPanelResource(() => listAuthoredDrafts(agentId))),
  );
  useEffect(() => subscribeAgentDocuments(drafts.reload), [drafts.reload]);
  const orders = usePanelOrders(drafts.reload);

  function bindDraft(draft: AgentAuthoredDraft) {
    const document = { ...draft, id: draft.documentId };
    void orders.order(
      draft.documentId,
      "绑定失败",
      () => bindAgentDocument(agentId, document),
      (now) => checkIsBound(now, draft.documentId),
    );
  }

  async function deleteDraft({ documentId, title }: AgentAuthoredDraft) {
    const question = `确定删除草稿「${title}」？此操作不可撤销。`;
    if (!(await confirm(question, { destructive: true }))) return;
    void orders.order(
      documentId,
      "删除失败",
      () => deleteAuthoredDraft(agentId, documentId),
      () => drafts.put((rows) => rows.filter((row) => row.documentId !== documentId)),
    );
  }

  return (
    <section className="grid grid-cols-1 gap-3">
      <AgentEditSectionHeading title="员工草稿" description="该数字员工撰写、待发布的文档草稿。" />
      <ActionError error={orders.error} />
      <LoadedContent
        of={drafts}
        empty={drafts.value?.length === 0 && <AgentEditEmpty>暂无员工草稿</AgentEditEmpty>}
      >
        <AdminResponsiveTable>
          <thead>
            <tr>
              <AdminTableHead>标题</AdminTableHead>
              <AdminTableHead wideOnly className="w-40">
                更新
              </AdminTableHead>
              <AdminTableHead wideOnly className="w-20">
                状态
              </AdminTableHead>
              <AdminTableActionsHead wideWidth="7rem" />
            </tr>
          </thead>
          <tbody>
            {drafts.value?.map((draft) => (
              <DraftRow
                key={draft.documentId}
                {...{ draft, orders, readOnly }}
                onBind={() => bindDraft(draft)}
                onDelete={() => deleteDraft(draft)}
              />
            ))}
          </tbody>
        </AdminResponsiveTable>
      </LoadedContent>
    </section>
  );
}

interface DraftRowProps {
  draft: AgentAuthoredDraft;
  orders: PanelOrders;
  readOnly: boolean;
  onBind(): void;
  onDelete(): void;
}

function DraftRow({ draft, orders, readOnly, onBind, onDelete }: DraftRowProps) {
  const { documentId, title, slug, updatedAt, isBound } = draft;
  const { locale } = useLocale();
  const navigate = useNavigate();
  const time = formatLocalTime(updatedAt, locale, { dateStyle: "short", timeStyle: "short" });
  const status = (
    <span className={cn(isBound ? "text-link" : "text-muted-foreground")}>
      {isBound ? "已绑定" : "未绑定"}
    </span>
  );
  const busy = orders.isBusy(documentId);
  return (
    <AdminTableRow>
      <AdminTableCell>
        <span className="block truncate" title={title}>
          {title}
        </span>
        <AdminTableRowMeta>
          {time} · {status}
        </AdminTableRowMeta>
      </AdminTableCell>
      <AdminTableCell wideOnly>{time}</AdminTableCell>
      <AdminTableCell wideOnly>{status}</AdminTableCell>
      <AdminTableActionsCell
        iconsOnly
        actions={[
          { label: "打开", icon: FileText, onSelect: () => navigate(buildDocumentPath(slug)) },
          {
            label: "绑为长期记忆",
            icon: Link2,
            busy,
            disabled: readOnly || isBound,
            onSelect: onBind,
          },
          {
            label: "删除",
            icon: Trash2,
            destructive: true,
            busy,
            disabled: readOnly,
            onSelect: onDelete,
          },
        ]}
      />
    </AdminTableRow>
  );
}
