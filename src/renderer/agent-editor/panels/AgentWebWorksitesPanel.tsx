import { Copy, Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import {
  type AgentWebEmbed,
  deleteAgentEmbed,
  listAgentEmbeds,
  updateAgentEmbed,
} from "@/renderer/client/agents/agentEmbeds";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useLoaded, useRenewed } from "@/renderer/client/loading";
import { Button } from "@/renderer/kit/Button";
import { copyText } from "@/renderer/kit/CopyButton";
import { IconButton } from "@/renderer/kit/IconButton";
import { confirm } from "@/renderer/kit/questions";
import { Switch } from "@/renderer/kit/Switch";
import { toast } from "@/renderer/kit/toast";
import { AgentEditEmpty, AgentEditSectionHeading } from "../AgentEditSection";
import type { AgentPanelProps } from "./agentPanel";
import { AgentEmbedCreateDialog } from "./embeds/AgentEmbedCreateDialog";
import { AgentEmbedEditDialog } from "./embeds/AgentEmbedEditDialog";
import { usePanelOrders } from "./panelCalls";

const replace = (embed: AgentWebEmbed) => (rows: AgentWebEmbed[]) =>
  rows.map((row) => (row.id === embed.id ? embed : row));

/** The web pages on which an agent answers. */
export function AgentWebWorksitesPanel({ agentId, readOnly }: AgentPanelProps) {
  const embeds = useRenewed(useLoaded(agentId, () => listAgentEmbeds(agentId)));
  const orders = usePanelOrders(embeds.reload);
  const [creation, setCreation] = useState({ hasBegun: false, isOpen: false });
  const [edited, setEdited] = useState<AgentWebEmbed | null>(null);
  const [isEditing, setEditing] = useState(false);
  const count = embeds.value?.length;

  function edit(embed: AgentWebEmbed) {
    setEdited(embed);
    setEditing(true);
  }

  const endCreation = () => setCreation({ hasBegun: true, isOpen: false });

  function toggleEnabled(embed: AgentWebEmbed, enabled: boolean) {
    const status = enabled ? "ENABLED" : "DISABLED";
    void orders.order(
      embed.id,
      "更新失败",
      () =>
        embeds.change(replace({ ...embed, status }), () => updateAgentEmbed(embed.id, { status })),
      () => {},
    );
  }

  async function deleteEmbed({ id, name }: AgentWebEmbed) {
    const question = `确定删除网页现场「${name}」？接入代码将立即失效。`;
    if (!(await confirm(question, { destructive: true }))) return;
    void orders.order(
      id,
      "删除失败",
      () => deleteAgentEmbed(id),
      () => embeds.put((rows) => rows.filter((row) => row.id !== id)),
    );
  }

  return (
    <section className="grid grid-cols-1 gap-3">
      <AgentEditSectionHeading
        title={count === undefined ? "网页现场" : `网页现场（${count}）`}
        description="通过 iframe / script 投放到外部官网、落地页或客户门户。"
        action={
          <Button
            variant="outline"
            size="xs"
            disabled={readOnly || count === undefined}
            onClick={() => setCreation({ hasBegun: true, isOpen: true })}
          >
            <Plus aria-hidden />
            新建网页现场
          </Button>
        }
      />
      <ActionError error={orders.error} />
      <LoadedContent
        of={embeds}
        placeholder="正在加载网页现场…"
        failure="加载网页现场失败"
        empty={count === 0 && <AgentEditEmpty>尚未配置网页现场。</AgentEditEmpty>}
      >
        <ul className="divide-y rounded-xl border">
          {embeds.value?.map((embed) => (
            <EmbedRow
              key={embed.id}
              embed={embed}
              busy={orders.isBusy(embed.id)}
              readOnly={readOnly}
              onToggle={(enabled) => toggleEnabled(embed, enabled)}
              onEdit={() => edit(embed)}
              onDelete={() => deleteEmbed(embed)}
            />
          ))}
        </ul>
      </LoadedContent>
      {creation.hasBegun && (
        <AgentEmbedCreateDialog
          agentId={agentId}
          known={embeds.value}
          open={creation.isOpen}
          onClose={endCreation}
          onCreated={(embed) => {
            embeds.put((rows) => [embed, ...rows.filter(({ id }) => id !== embed.id)]);
            endCreation();
            edit(embed);
          }}
        />
      )}
      {edited && (
        <AgentEmbedEditDialog
          key={edited.id}
          agentId={agentId}
          embed={edited}
          open={isEditing}
          readOnly={readOnly}
          onClose={() => setEditing(false)}
          onSaved={(embed) => {
            embeds.put(replace(embed));
            setEdited(embed);
          }}
        />
      )}
    </section>
  );
}

const STATUSES: Record<string, string> = { ENABLED: "已启用", DISABLED: "已停用" };

async function copySnippet(snippet: string) {
  if (await copyText(snippet)) toast.success("接入代码已复制。");
}

interface EmbedRowProps {
  embed: AgentWebEmbed;
  busy: boolean;
  readOnly: boolean;
  onToggle(enabled: boolean): void;
  onEdit(): void;
  onDelete(): void;
}

function EmbedRow({ embed, busy, readOnly, onToggle, onEdit, onDelete }: EmbedRowProps) {
  const { name, status, visitorSessions, snippet } = embed;
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 py-2.5 pr-3 pl-4">
      <div className="min-w-0 flex-1 basis-40">
        <b className="block truncate" title={name}>
          {name}
        </b>
        <p className="truncate text-muted-foreground text-xs/5">
          {STATUSES[status] ?? "草稿"} · 会话 {visitorSessions}
        </p>
      </div>
      <div className="flex items-center gap-2">
        <Switch
          aria-label={`${name} 启用状态`}
          checked={status === "ENABLED"}
          disabled={readOnly}
          // Keeps the focus, unlike a disabled one.
          readOnly={busy}
          className="mr-1"
          onCheckedChange={onToggle}
        />
        <Button variant="outline" size="xs" onClick={() => copySnippet(snippet)}>
          <Copy aria-hidden />
          复制代码
        </Button>
        <Button variant="outline" size="xs" disabled={busy} onClick={onEdit}>
          {readOnly ? "查看" : "编辑"}
        </Button>
        <IconButton
          size="icon-xs"
          label={`删除 ${name}`}
          disabled={readOnly || busy}
          className="hover:text-destructive"
          onClick={onDelete}
        >
          <Trash2 aria-hidden />
        </IconButton>
      </div>
    </li>
  );
}
