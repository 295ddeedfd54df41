import { useState } from "react";
import { ActionError } from "@/renderer/client/ActionError";
import { type AgentWebEmbed, createAgentEmbed } from "@/renderer/client/agentEmbeds";
import { zavikConfig } from "@/renderer/client/config";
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
import { originsIn } from "./origins";

interface CreationProps {
  agentId: string;
  onCreated(embed: AgentWebEmbed): void;
  /** Shows whether there is a new one after all when the answer is lost. */
  reload(): unknown;
}

interface AgentEmbedCreateDialogProps extends CreationProps {
  open: boolean;
  onClose(): void;
}

export function AgentEmbedCreateDialog({ open, onClose, ...props }: AgentEmbedCreateDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>新建网页现场</DialogTitle>
          <DialogDescription>
            把当前数字员工投放到外部网页，配置允许域名后可继续编辑外观与接入代码。
          </DialogDescription>
        </DialogHeader>
        <Creation {...props} />
      </DialogContent>
    </Dialog>
  );
}

function Creation({ agentId, onCreated, reload }: CreationProps) {
  const [name, setName] = useState("");
  const [origins, setOrigins] = useState("http://localhost:3000");
  const [welcomeMessage, setWelcomeMessage] = useState("");
  const [isNameMissing, setNameMissing] = useState(false);
  const { busy, error, order } = usePanelOrders(reload);

  function create() {
    setNameMissing(!name.trim());
    if (!name.trim()) return;
    const fields = { name, welcomeMessage, origins: originsIn(origins) };
    void order(
      "create",
      "创建失败",
      (by) => createAgentEmbed(zavikConfig.webBaseUrl, agentId, fields, by),
      onCreated,
    );
  }

  return (
    <>
      <ActionError error={error} />
      <Field label="名称" error={isNameMissing && "请先填写网页现场名称。"}>
        <Input
          value={name}
          placeholder="例如 官网售前工作现场"
          disabled={busy}
          onValueChange={setName}
        />
      </Field>
      <Field label="允许域名">
        <Textarea
          rows={3}
          value={origins}
          placeholder="每行一个，例如 https://www.example.com"
          disabled={busy}
          onChange={({ target }) => setOrigins(target.value)}
        />
      </Field>
      <Field label="欢迎语">
        <Textarea
          rows={3}
          value={welcomeMessage}
          placeholder="访客进入工作现场时看到的首条提示"
          disabled={busy}
          onChange={({ target }) => setWelcomeMessage(target.value)}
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
    </>
  );
}
