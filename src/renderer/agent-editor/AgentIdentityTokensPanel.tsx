import { Copy, Plus, RefreshCw, Trash2 } from "lucide-react";
import { type FormEvent, useState } from "react";
import { OrgRole } from "@/renderer/client/agents/agents";
import { getAdminUiMessages } from "@/renderer/i18n/admin";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { CopyButton } from "@/renderer/kit/CopyButton";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/renderer/kit/Dialog";
import { formatLocalTime } from "@/renderer/kit/dates";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { confirm } from "@/renderer/kit/questions";
import { toast } from "@/renderer/kit/toast";
import {
  AdminResponsiveTable,
  AdminTableActionsCell,
  AdminTableActionsHead,
  AdminTableCell,
  AdminTableHead,
  AdminTableRow,
  AdminTableRowMeta,
} from "./AdminTable";
import { AgentEditEmpty, AgentEditSectionHeading } from "./AgentEditSection";

/** By such a token an outside program acts as the agent. */
interface AgentIdentityTokenRow {
  id: string;
  name: string;
  /** How the token begins. */
  prefix: string;
  expiresAt: string | null;
  lastUsedAt: string | null;
}

interface TokenResult {
  ok: boolean;
  error?: string;
  /** The token itself, which is told only this once. */
  plainToken?: string;
}

export interface AgentIdentityTokensPanelProps {
  tokens: AgentIdentityTokenRow[];
  /** What the agent may do in the organisation. */
  botOrgRole: string | null;
  createToken(name: string): Promise<TokenResult>;
  revealToken(id: string): Promise<TokenResult>;
  rotateToken(id: string): Promise<TokenResult>;
  revokeToken(id: string): Promise<TokenResult>;
  /** Something has changed that the tokens given here don't show yet. */
  onChange(): void;
}

const roleLabels: Record<string, string> = {
  [OrgRole.OWNER]: "所有者",
  [OrgRole.ADMIN]: "管理员",
  [OrgRole.EDITOR]: "编辑者",
  [OrgRole.VIEWER]: "查看者",
};

const formatTime = (time: string | null) =>
  formatLocalTime(time, "zh", {
    year: "numeric",
    month: "2-digit",
    day: "2-digit",
    hour: "2-digit",
    minute: "2-digit",
    second: "2-digit",
    hourCycle: "h23",
  }) || "—";

/** The tokens by which outside programs act as an agent. */
export function AgentIdentityTokensPanel(props: AgentIdentityTokensPanelProps) {
  const { tokens, botOrgRole, createToken, revealToken, rotateToken, revokeToken, onChange } =
    props;
  const [isNaming, setNaming] = useState(false);
  const [plainToken, setPlainToken] = useState<string | null>(null);
  const work = useAction();

  /** Shows the token that an operation yields; answers whether it was carried out. */
  async function order(operation: () => Promise<TokenResult>) {
    let done = false;
    await work.run(async () => {
      const result = await operation();
      done = result.ok;
      if (!result.ok) toast.error(result.error ?? "");
      else if (result.plainToken) setPlainToken(result.plainToken);
    });
    return done;
  }

  async function create(name: string) {
    if (!(await order(() => createToken(name)))) return;
    setNaming(false);
    onChange();
  }

  async function rotate({ id, name }: AgentIdentityTokenRow) {
    const question = `确定轮换「${name}」？旧令牌将立即失效，外部环境需同步更新。`;
    if ((await confirm(question)) && (await order(() => rotateToken(id)))) onChange();
  }

  async function revoke({ id, name }: AgentIdentityTokenRow) {
    if (!(await confirm(`确定吊销「${name}」？`, { destructive: true }))) return;
    if (!(await order(() => revokeToken(id)))) return;
    toast.success("已吊销");
    onChange();
  }

  return (
    <section className="grid grid-cols-1 gap-3">
      <AgentEditSectionHeading
        title="对外身份令牌"
        description={`组织权限：${roleLabels[botOrgRole ?? ""] ?? "—"}`}
        action={
          <Button variant="outline" size="xs" disabled={work.busy} onClick={() => setNaming(true)}>
            <Plus aria-hidden />
            新建令牌
          </Button>
        }
      />
      {tokens.length === 0 ? (
        <AgentEditEmpty>暂无对外身份令牌</AgentEditEmpty>
      ) : (
        <AdminResponsiveTable>
          <thead>
            <tr>
              <AdminTableHead>名称</AdminTableHead>
              <AdminTableHead wideOnly>前缀</AdminTableHead>
              <AdminTableHead wideOnly>过期</AdminTableHead>
              <AdminTableHead wideOnly>最近使用</AdminTableHead>
              <AdminTableActionsHead wideWidth="13rem" />
            </tr>
          </thead>
          <tbody>
            {tokens.map((token) => (
              <AdminTableRow key={token.id}>
                <AdminTableCell title={token.name}>
                  {token.name}
                  <AdminTableRowMeta>
                    <code>{token.prefix}</code> · 过期 {formatTime(token.expiresAt)}
                  </AdminTableRowMeta>
                </AdminTableCell>
                <AdminTableCell wideOnly className="font-mono">
                  {token.prefix}
                </AdminTableCell>
                <AdminTableCell wideOnly>{formatTime(token.expiresAt)}</AdminTableCell>
                <AdminTableCell wideOnly>{formatTime(token.lastUsedAt)}</AdminTableCell>
                <AdminTableActionsCell
                  actions={[
                    {
                      label: "复制",
                      icon: Copy,
                      disabled: work.busy,
                      onSelect: () => order(() => revealToken(token.id)),
                    },
                    {
                      label: "轮换",
                      icon: RefreshCw,
                      disabled: work.busy,
                      onSelect: () => rotate(token),
                    },
                    {
                      label: "吊销",
                      icon: Trash2,
                      disabled: work.busy,
                      destructive: true,
                      onSelect: () => revoke(token),
                    },
                  ]}
                />
              </AdminTableRow>
            ))}
          </tbody>
        </AdminResponsiveTable>
      )}
      <Dialog open={isNaming} onOpenChange={setNaming}>
        <DialogContent>
          <NewToken busy={work.busy} onCancel={() => setNaming(false)} onCreate={create} />
        </DialogContent>
      </Dialog>
      <PlainTokenDialog token={plainToken} onClose={() => setPlainToken(null)} />
    </section>
  );
}

interface NewTokenProps {
  busy: boolean;
  onCancel(): void;
  onCreate(name: string): void;
}

function NewToken({ busy, onCancel, onCreate }: NewTokenProps) {
  const [name, setName] = useState("");

  function submit(event: FormEvent) {
    event.preventDefault();
    if (name.trim()) onCreate(name.trim());
  }

  return (
    <form onSubmit={submit}>
      <DialogHeader>
        <DialogTitle>新建对外身份令牌</DialogTitle>
        <DialogDescription>为不同外部场景命名，便于独立轮换与吊销。</DialogDescription>
      </DialogHeader>
      <Field label="名称">
        <Input
          value={name}
          placeholder="例如：Cursor 云端"
          disabled={busy}
          onValueChange={setName}
        />
      </Field>
      <DialogFooter>
        <Button variant="outline" size="sm" disabled={busy} onClick={onCancel}>
          取消
        </Button>
        <Button type="submit" size="sm" busy={busy} disabled={!name.trim()}>
          生成
        </Button>
      </DialogFooter>
    </form>
  );
}

function PlainTokenDialog({ token, onClose }: { token: string | null; onClose(): void }) {
  const text = getAdminUiMessages(useLocale().locale);
  return (
    <Dialog open={token !== null} onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{text.apiTokensPlainDialogTitle}</DialogTitle>
          <DialogDescription className="text-warning">
            {text.apiTokensPlainDialogDescription}
          </DialogDescription>
        </DialogHeader>
        <div className="flex items-start gap-2">
          <pre className="wrap-anywhere min-w-0 flex-1 whitespace-pre-wrap rounded-lg bg-surface-secondary px-3 py-2 font-mono">
            {token}
          </pre>
          <CopyButton text={token ?? ""} label="复制" copiedLabel="已复制" />
        </div>
        <DialogFooter>
          <Button variant="outline" size="sm" onClick={onClose}>
            关闭
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
