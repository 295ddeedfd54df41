import { Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { ORG_CONNECTIONS_PATH } from "@/renderer/client/links/organizationPages";
import { WebLink } from "@/renderer/client/links/WebLink";
import { useLoaded } from "@/renderer/client/loading";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { Dialog, DialogContent } from "@/renderer/kit/Dialog";
import { IconButton } from "@/renderer/kit/IconButton";
import { confirm } from "@/renderer/kit/questions";
import { Switch } from "@/renderer/kit/Switch";
import { AgentEditEmpty, AgentEditSectionHeading } from "../../AgentEditSection";
import type { AgentPanelProps } from "../agentPanel";
import { WeixinPersonalConnectorDialog } from "./WeixinPersonalConnectorDialog";
import { WorksiteCreation, WorksiteEditing } from "./WorksiteDialogs";
import type { AgentWorksite, WorksiteCalls } from "./worksites";

interface WorksiteSectionProps extends AgentPanelProps {
  calls: WorksiteCalls;
}

type OpenDialog = { kind: "creation" | "weixin" } | { kind: "editing"; worksite: AgentWorksite };

/** The channels on which an agent answers. */
export function WorksiteSection({ agentId, readOnly, calls }: WorksiteSectionProps) {
  const worksites = useLoaded(agentId, () => calls.list(agentId));
  const endpoints = useLoaded(agentId, () => calls.listEndpoints(agentId));
  const orders = useAction<string>();
  // What it shows stays while it closes.
  const [dialog, setDialog] = useState<OpenDialog>({ kind: "creation" });
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);

  function open(next: OpenDialog) {
    setDialog(next);
    setOpen(true);
  }

  function finish() {
    close();
    void worksites.reload();
    void endpoints.reload();
  }

  const order = (row: string, act: () => Promise<void>) =>
    void orders.run(async () => {
      await act();
      finish();
    }, row);

  async function remove({ id, name }: AgentWorksite) {
    const question = `确定删除工作现场「${name}」？将同步更新连接资源上的兼容路由（ChannelRoute）。`;
    if (await confirm(question, { destructive: true })) order(id, () => calls.remove(id));
  }

  return (
    <section className="grid grid-cols-1 gap-3">
      <AgentEditSectionHeading
        title="连接器"
        description="绑定已从市场引入的企业微信等连接器。"
        action={
          <>
            <WebLink href={ORG_CONNECTIONS_PATH} className="text-link text-xs hover:underline">
              去连接器市场
            </WebLink>
            <Button
              variant="outline"
              size="xs"
              disabled={readOnly || !worksites.value}
              onClick={() => open({ kind: "creation" })}
            >
              <Plus aria-hidden />
              新建工作现场
            </Button>
          </>
        }
      />
      <ActionError error={orders.error} />
      <LoadedContent
        of={worksites}
        placeholder="正在加载工作现场…"
        failure="加载工作现场失败"
        empty={worksites.value?.length === 0 && <AgentEditEmpty>尚未配置工作现场。</AgentEditEmpty>}
      >
        <ul className="divide-y rounded-xl border">
          {worksites.value?.map((worksite) => (
            <WorksiteRow
              key={worksite.id}
              worksite={worksite}
              disabled={readOnly || orders.busy}
              onToggle={(active) => order(worksite.id, () => calls.setActive(worksite.id, active))}
              onAuthorize={() => open({ kind: "weixin" })}
              onEdit={() => open({ kind: "editing", worksite })}
              onRemove={() => remove(worksite)}
            />
          ))}
        </ul>
      </LoadedContent>
      <Dialog open={isOpen && dialog.kind !== "weixin"} onOpenChange={close}>
        <DialogContent>
          {dialog.kind === "creation" && (
            <WorksiteCreation
              agentId={agentId}
              endpoints={endpoints.value ?? []}
              create={calls.create}
              onDone={finish}
            />
          )}
          {dialog.kind === "editing" && (
            <WorksiteEditing worksite={dialog.worksite} update={calls.update} onDone={finish} />
          )}
        </DialogContent>
      </Dialog>
      <WeixinPersonalConnectorDialog
        open={isOpen && dialog.kind === "weixin"}
        onClose={close}
        onConnected={finish}
      />
    </section>
  );
}

interface WorksiteRowProps {
  worksite: AgentWorksite;
  disabled: boolean;
  onToggle(active: boolean): void;
  onAuthorize(): void;
  onEdit(): void;
  onRemove(): void;
}

function WorksiteRow(props: WorksiteRowProps) {
  const { worksite, disabled, onToggle, onAuthorize, onEdit, onRemove } = props;
  const { name, status, endpoint } = worksite;
  const isPersonalWeixin = endpoint?.platform === "weixin" && endpoint.mode === "personal_qr";
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 py-2.5 pr-3 pl-4">
      <div className="min-w-0 flex-1 basis-40">
        <b className="block truncate">{name}</b>
        <p className="truncate text-muted-foreground text-xs/5">
          {endpoint ? `${endpoint.name} · ${endpoint.platform}/${endpoint.mode}` : "未绑定连接资源"}
        </p>
      </div>
      <Switch
        aria-label={`${name} 启用状态`}
        checked={status === "ACTIVE"}
        disabled={disabled}
        onCheckedChange={onToggle}
      />
      {isPersonalWeixin && (
        <Button variant="outline" size="xs" disabled={disabled} onClick={onAuthorize}>
          重新扫码授权
        </Button>
      )}
      <Button variant="outline" size="xs" disabled={disabled} onClick={onEdit}>
        编辑
      </Button>
      <IconButton
        size="icon-xs"
        label={`删除 ${name}`}
        disabled={disabled}
        className="hover:text-destructive"
        onClick={onRemove}
      >
        <Trash2 aria-hidden />
      </IconButton>
    </li>
  );
}
