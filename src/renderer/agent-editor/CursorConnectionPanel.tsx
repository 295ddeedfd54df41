import { GitBranch, Plus } from "lucide-react";
import { useState } from "react";
import { listCursorRepositories } from "@/renderer/client/agents/cursorCloud";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { Field } from "@/renderer/kit/Field";
import { Input } from "@/renderer/kit/Input";
import { Label } from "@/renderer/kit/Label";
import { Switch } from "@/renderer/kit/Switch";
import { AgentEditSectionHeading } from "./AgentEditSection";
import type { CursorCloudSettings } from "./cursorCloud";
import { FieldRows } from "./FieldRows";
import { failureText } from "./failureText";
import type { AgentFormState } from "./useAgentForm";
import { CURSOR_UNREACHABLE, cursorKeyOf } from "./useCursorModels";

interface CursorConnectionPanelProps {
  form: AgentFormState;
  settings: CursorCloudSettings;
}

/** With which key and on which repositories Cursor works for the agent. */
export function CursorConnectionPanel({ form, settings }: CursorConnectionPanelProps) {
  const { values, change, readOnly } = form;
  const edit = (part: Partial<CursorCloudSettings>) =>
    change({ cursorCloud: { ...settings, ...part } });
  return (
    <section className="grid grid-cols-1 gap-4">
      <AgentEditSectionHeading
        title="Cursor 连接"
        description="配置 API Key、Git 仓库与自动创建 PR。"
      />
      <Field label="Cursor API Key" required>
        <Input
          id="edit-cursor-api-key"
          type="password"
          autoComplete="off"
          value={values.cursorApiKey}
          placeholder={
            settings.hasApiKey ? "已保存，留空则不修改" : "粘贴 Cursor User API Key（crsr_…）"
          }
          disabled={readOnly}
          className="font-mono"
          onValueChange={(cursorApiKey) => change({ cursorApiKey })}
        />
      </Field>
      <Repositories form={form} repos={settings.repos} onChange={(repos) => edit({ repos })} />
      <div className="flex items-center justify-between">
        <Label htmlFor="edit-cursor-auto-create-pr">自动创建 PR</Label>
        <Switch
          id="edit-cursor-auto-create-pr"
          checked={settings.autoCreatePR}
          disabled={readOnly}
          onCheckedChange={(autoCreatePR) => edit({ autoCreatePR })}
        />
      </div>
    </section>
  );
}

type Repository = CursorCloudSettings["repos"][number];

interface RepositoriesProps {
  form: AgentFormState;
  repos: Repository[];
  onChange(repos: Repository[]): void;
}

function Repositories({ form, repos, onChange }: RepositoriesProps) {
  const { values, readOnly } = form;
  const loading = useAction();
  const [connected, setConnected] = useState<{ urls: string[]; hint?: string } | null>(null);

  async function toggleConnected() {
    if (connected) return setConnected(null);
    await loading.run(async () => setConnected(await listCursorRepositories(cursorKeyOf(values))));
  }

  /** Fills the first row without an address. */
  function pick(url: string) {
    const blank = repos.findIndex((repository) => !repository.url.trim());
    if (blank < 0) onChange([...repos, { url, startingRef: "" }]);
    else onChange(repos.with(blank, { url, startingRef: repos[blank]?.startingRef ?? "" }));
    setConnected(null);
  }

  return (
    <section aria-label="Git 仓库" className="grid grid-cols-1 gap-2">
      <header className="flex flex-wrap items-center justify-between gap-2 text-soft-foreground">
        Git 仓库 *
        <Button
          variant="outline"
          size="xs"
          disabled={readOnly}
          busy={loading.busy}
          aria-expanded={Boolean(connected?.urls.length)}
          onClick={toggleConnected}
        >
          <GitBranch aria-hidden />从 Cursor 已连接仓库选择
        </Button>
      </header>
      {connected?.hint && <p className="text-warning text-xs/5">{connected.hint}</p>}
      {loading.error !== undefined && (
        <p role="alert" className="text-destructive text-xs/5">
          {failureText(loading.error, "获取仓库列表失败", CURSOR_UNREACHABLE)}
        </p>
      )}
      {connected && connected.urls.length > 0 && (
        <ul className="max-h-44 overflow-y-auto rounded-lg border p-1">
          {connected.urls.map((url) => (
            <li key={url}>
              <button
                type="button"
                className="wrap-anywhere w-full rounded-md px-2 py-1 text-left font-mono text-xs/5 hover:bg-accent"
                onClick={() => pick(url)}
              >
                {url}
              </button>
            </li>
          ))}
        </ul>
      )}
      {repos.length > 0 && (
        <FieldRows
          rows={repos}
          columns={[
            {
              name: "url",
              placeholder: "Git 仓库 URL",
              required: true,
              className: "flex-1 font-mono",
            },
            { name: "startingRef", placeholder: "分支（可选）", className: "w-1/4" },
          ]}
          removeLabel="删除仓库"
          disabled={readOnly}
          onChange={onChange}
        />
      )}
      <Button
        variant="outline"
        size="xs"
        disabled={readOnly}
        className="w-fit"
        onClick={() => onChange([...repos, { url: "", startingRef: "" }])}
      >
        <Plus aria-hidden />
        添加仓库
      </Button>
    </section>
  );
}
