import { useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import {
  type AgentWebEmbed,
  createAgentEmbed,
  listAgentEmbeds,
} from "@/renderer/client/agents/agentEmbeds";
import { useDraft } from "@/renderer/client/draft";
import { makeOnce } from "@/renderer/client/orders";
import { Button } from "@/renderer/kit/Button";
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/renderer/kit/Dialog";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { Textarea } from "@/renderer/kit/Textarea";
import { usePanelOrders } from "../panelCalls";
import { closeEdited } from "./closeEdited";
import { originsIn } from "./origins";

const NEW_EMBED = { name: "", origins: "http://localhost:3000", welcomeMessage: "" };

interface AgentEmbedCreateDialogProps {
  agentId: string;
  known: AgentWebEmbed[] | undefined;
  open: boolean;
  onClose(): void;
  onCreated(embed: AgentWebEmbed): void;
}

export function AgentEmbedCreateDialog(props: AgentEmbedCreateDialogProps) {
  const { agentId, known, open, onClose, onCreated } = props;
  const draft = useDraft(`new embed of ${agentId}`, NEW_EMBED);
  const { name, origins, welcomeMessage } = draft.value;
  const [isNameMissing, setNameMissing] = useState(false);
  const orders = usePanelOrders();
  const { busy, error, order } = orders;

  function close() {
    setNameMissing(false);
    void closeEdited({ draft, orders, onClose });
  }

  function create() {
    setNameMissing(!name.trim());
    if (!name.trim()) return;
    const fields = { name, welcomeMessage, origins: originsIn(origins) };
    const make = () =>
      makeOnce({
        what: `embed of ${agentId} ${JSON.stringify(fields)}`,
        make: () => createAgentEmbed(agentId, fields),
        list: () => listAgentEmbeds(agentId),
        known,
        isIt: (row) => row.name.trim() === name.trim(),
      });
    void order("create", "创建失败", make, (embed) => {
      draft.reset();
      onCreated(embed);
    });
  }

  return (
    <Dialog open={open} onOpenChange={close}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>新建网页现场</DialogTitle>
          <DialogDescription>
            把当前数字员工投放到外部网页，配置允许域名后可继续编辑外观与接入代码。
          </DialogDescription>
        </DialogHeader>
        <ActionError error={error} />
        <Field label="名称" error={isNameMissing && "请先填写网页现场名称。"}>
          <Input
            value={name}
            placeholder="例如 官网售前工作现场"
            disabled={busy}
            onValueChange={(typed) => draft.change({ name: typed })}
          />
        </Field>
        <Field label="允许域名">
          <Textarea
            rows={3}
            value={origins}
            placeholder="每行一个，例如 https://www.example.com"
            disabled={busy}
            onChange={({ target }) => draft.change({ origins: target.value })}
          />
        </Field>
        <Field label="欢迎语">
          <Textarea
            rows={3}
            value={welcomeMessage}
            placeholder="访客进入工作现场时看到的首条提示"
            disabled={busy}
            onChange={({ target }) => draft.change({ welcomeMessage: target.value })}
          />
        </Field>
        <DialogFooter>
          <DialogClose disabled={busy} render={<Button variant="outline" size="sm" />}>
            取消
          </DialogClose>
          <Button size="sm" busy={busy} onClick={create}>
            创建网页现场
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
