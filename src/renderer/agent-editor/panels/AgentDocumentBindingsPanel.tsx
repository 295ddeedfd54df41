import { Check, Trash2, X } from "lucide-react";
import { useEffect } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import {
  type AgentDocumentBinding,
  bindAgentDocument,
  listAgentDocuments,
  listDocumentProposals,
  reviewDocumentProposal,
  subscribeAgentDocuments,
  unbindAgentDocument,
} from "@/renderer/client/agents/agentDocuments";
import { searchDocuments } from "@/renderer/client/documents/documents";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useLoaded, useRenewed } from "@/renderer/client/loading";
import { Button } from "@/renderer/kit/Button";
import { Waiting } from "@/renderer/kit/Status";
import { useJustShown } from "@/renderer/kit/settled";
import {
  AdminResponsiveTable,
  AdminTableActionsCell,
  AdminTableActionsHead,
  AdminTableCell,
  AdminTableHead,
  AdminTableRow,
} from "../AdminTable";
import { AgentEditEmpty, AgentEditSectionHeading } from "../AgentEditSection";
import type { AgentPanelProps } from "./agentPanel";
import { type BindingHit, BindingSearch } from "./BindingSearch";
import { checkIsBound, fullText } from "./bindingLimit";
import { loadMemoryPanelResource, type PanelOrders, usePanelOrders } from "./panelCalls";

/** The documents that an agent always remembers. */
export function AgentDocumentBindingsPanel({ agentId, readOnly }: AgentPanelProps) {
  const documents = useRenewed(
    useLoaded(agentId, () => loadMemoryPanelResource(() => listAgentDocuments(agentId))),
  );
  useEffect(() => subscribeAgentDocuments(documents.reload), [documents.reload]);
  const orders = usePanelOrders(documents.reload);
  const { bindings = [], maxBindings = 0 } = documents.value ?? {};

  function add(hit: BindingHit) {
    return orders.order(
      hit.id,
      "保存失败",
      () => bindAgentDocument(agentId, hit),
      (now) => {
        documents.put(() => now);
        checkIsBound(now, hit.id);
      },
    );
  }

  function remove(documentId: string) {
    void orders.order(
      documentId,
      "保存失败",
      () => unbindAgentDocument(agentId, documentId),
      (now) => documents.put(() => now),
    );
  }

  return (
    <section className="grid grid-cols-1 gap-3">
      <AgentEditSectionHeading
        title="长期文档绑定"
        description="绑定后会作为该数字员工的长期记忆持续可用。"
        action={orders.busy && <Waiting>保存中…</Waiting>}
      />
      <ActionError error={orders.error} />
      <Proposals agentId={agentId} readOnly={readOnly} />
      <LoadedContent of={documents} placeholder="加载文档绑定…">
        <BindingSearch
          label="搜索并添加文档"
          placeholder="输入标题或关键词搜索文档"
          search={searchDocuments}
          boundIds={bindings.map(({ documentId }) => documentId)}
          full={bindings.length >= maxBindings && fullText(maxBindings)}
          {...{ orders, readOnly }}
          onAdd={add}
        />
        {bindings.length > 0 && (
          <AdminResponsiveTable>
            <thead>
              <tr>
                <AdminTableHead>文档</AdminTableHead>
                <AdminTableActionsHead wideWidth="6rem" />
              </tr>
            </thead>
            <tbody>
              {bindings.map((binding) => (
                <BindingRow
                  key={binding.documentId}
                  {...{ binding, orders, readOnly }}
                  onRemove={() => remove(binding.documentId)}
                />
              ))}
            </tbody>
          </AdminResponsiveTable>
        )}
        {bindings.length === 0 && documents.error === undefined && (
          <AgentEditEmpty>尚未绑定长期文档</AgentEditEmpty>
        )}
      </LoadedContent>
    </section>
  );
}

interface BindingRowProps {
  binding: AgentDocumentBinding;
  orders: PanelOrders;
  readOnly: boolean;
  onRemove(): void;
}

function BindingRow({ binding, orders, readOnly, onRemove }: BindingRowProps) {
  const { documentId, title, slug, isPublished } = binding;
  const name = title || documentId;
  return (
    <AdminTableRow>
      <AdminTableCell>
        <span className="flex items-center gap-2">
          <b className="truncate" title={name}>
            {name}
          </b>
          {isPublished === false && <span className="text-warning text-xs">未发布</span>}
        </span>
        {slug && <p className="truncate text-muted-foreground text-xs/5">{slug}</p>}
      </AdminTableCell>
      <AdminTableActionsCell
        actions={[
          {
            label: "移除",
            icon: Trash2,
            destructive: true,
            busy: orders.isBusy(documentId),
            disabled: readOnly || orders.busy,
            onSelect: onRemove,
          },
        ]}
      />
    </AdminTableRow>
  );
}

/** What others want the agent to remember. */
function Proposals({ agentId, readOnly }: AgentPanelProps) {
  const proposals = useRenewed(useLoaded(agentId, () => listDocumentProposals(agentId)));
  const orders = usePanelOrders(proposals.reload);
  const justMoved = useJustShown(proposals.value?.map(({ requestId }) => requestId).join(" "));
  const disabled = readOnly || orders.busy || justMoved;
  if (!proposals.value?.length) return <ActionError error={orders.error} />;

  function review(requestId: string, action: "approve" | "reject") {
    void orders.order(
      requestId,
      "操作失败",
      () => reviewDocumentProposal(agentId, { requestId, action }),
      () => {
        proposals.put((rows) => rows.filter((row) => row.requestId !== requestId));
        void proposals.reload();
      },
    );
  }

  return (
    <div className="grid grid-cols-1 gap-1 rounded-lg border border-warning/28 bg-warning/6 px-3 py-2">
      <b className="text-warning">待管理员确认的绑定提议</b>
      <ActionError error={orders.error} />
      <ul>
        {proposals.value.map(({ requestId, documentId, title }) => (
          <li key={requestId} className="flex min-h-8 items-center gap-2">
            <span className="min-w-0 flex-1 truncate" title={title || documentId}>
              {title || documentId}
            </span>
            <Button
              variant="outline"
              size="xs"
              busy={orders.isBusy(requestId)}
              disabled={disabled}
              // From the one above, which has gone, the keyboard goes on here.
              focusableWhenDisabled={justMoved}
              onClick={() => review(requestId, "approve")}
            >
              <Check aria-hidden />
              通过
            </Button>
            <Button
              variant="ghost"
              size="xs"
              disabled={disabled}
              onClick={() => review(requestId, "reject")}
            >
              <X aria-hidden />
              拒绝
            </Button>
          </li>
        ))}
      </ul>
    </div>
  );
}
