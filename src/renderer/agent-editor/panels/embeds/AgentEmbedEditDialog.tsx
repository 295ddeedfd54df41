import { ActionError } from "@/renderer/client/ActionError";
import {
  type AgentWebEmbed,
  listAgentEmbeds,
  updateAgentEmbed,
} from "@/renderer/client/agents/agentEmbeds";
import { useDraft } from "@/renderer/client/draft";
import { readNow } from "@/renderer/client/patience";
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
import { EmbedAppearancePreview } from "./EmbedAppearancePreview";
import { EmbedThemeFields } from "./EmbedThemeFields";
import { resolveEmbedTheme } from "./embedTheme";
import { originsIn } from "./origins";

const writtenPart = ({ name, origins, welcomeMessage, theme }: AgentWebEmbed) => ({
  name,
  origins: origins.join("\n"),
  welcomeMessage: welcomeMessage ?? "",
  ...resolveEmbedTheme(theme),
});

interface AgentEmbedEditDialogProps {
  agentId: string;
  embed: AgentWebEmbed;
  open: boolean;
  readOnly: boolean;
  onClose(): void;
  onSaved(embed: AgentWebEmbed): void;
}

export function AgentEmbedEditDialog(props: AgentEmbedEditDialogProps) {
  const { agentId, embed, open, readOnly, onClose, onSaved } = props;
  const draft = useDraft(`embed ${embed.id}`, writtenPart(embed));
  const { name, origins, welcomeMessage, ...theme } = draft.value;
  const orders = usePanelOrders();
  const { busy, error, order } = orders;
  const disabled = readOnly || busy;

  function save() {
    const send = () =>
      draft.save(async (mine) => {
        const embeds = await readNow(() => listAgentEmbeds(agentId));
        const now = embeds.find(({ id }) => id === embed.id) ?? embed;
        const { name, welcomeMessage, origins, ...theme } = mine(writtenPart(now));
        const change = { name, welcomeMessage, origins: originsIn(origins), theme };
        const saved = await updateAgentEmbed(embed.id, change);
        onSaved(saved);
        return writtenPart(saved);
      });
    void order("save", "更新失败", send, onClose);
  }

  return (
    <Dialog open={open} onOpenChange={() => closeEdited({ draft, orders, onClose })}>
      <DialogContent className="legible max-h-[90%] max-w-4xl">
        <DialogHeader>
          <DialogTitle>编辑网页现场</DialogTitle>
          <DialogDescription>
            访客对话按浏览器标签页短期保留。有价值的工作语义应由该数字员工写入 Event。
          </DialogDescription>
        </DialogHeader>
        <div className="grid grid-cols-1 gap-5 md:grid-cols-2">
          <div className="grid min-w-0 grid-cols-1 content-start gap-4">
            <p className="text-muted-foreground text-xs">ID: {embed.id}</p>
            <Field label="名称">
              <Input
                value={name}
                disabled={disabled}
                onValueChange={(typed) => draft.change({ name: typed })}
              />
            </Field>
            <Field label="允许域名">
              <Textarea
                rows={2}
                value={origins}
                disabled={disabled}
                className="min-h-14"
                onChange={({ target }) => draft.change({ origins: target.value })}
              />
            </Field>
            <Field label="欢迎语">
              <Textarea
                rows={2}
                value={welcomeMessage}
                disabled={disabled}
                className="min-h-14"
                onChange={({ target }) => draft.change({ welcomeMessage: target.value })}
              />
            </Field>
            <EmbedThemeFields theme={theme} disabled={disabled} onChange={draft.change} />
          </div>
          <EmbedAppearancePreview
            theme={theme}
            title={name || embed.name}
            welcomeMessage={welcomeMessage}
          />
        </div>
        <pre className="wrap-anywhere select-text whitespace-pre-wrap rounded-lg bg-surface-secondary px-3 py-2 font-mono text-xs/5">
          {embed.snippet}
        </pre>
        <ActionError error={error} />
        <DialogFooter>
          <DialogClose disabled={busy} render={<Button variant="outline" size="sm" />}>
            取消
          </DialogClose>
          <Button size="sm" busy={busy} disabled={readOnly} onClick={save}>
            保存配置
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
