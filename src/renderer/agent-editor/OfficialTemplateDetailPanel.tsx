import { Copy } from "lucide-react";
import { forkOfficialTemplate } from "@/renderer/client/agents/agents";
import { useOnward } from "@/renderer/client/links/onward";
import { servicePath } from "@/renderer/client/servicePaths";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { useAction } from "@/renderer/kit/action";
import { Badge } from "@/renderer/kit/Badge";
import { Button } from "@/renderer/kit/Button";
import { alert, confirm } from "@/renderer/kit/questions";
import { failureText } from "./failureText";
import type { TemplateSummary } from "./loadDesktopAgentEditor";

/** A template of the platform, which an organisation copies before it can use it. */
export function OfficialTemplateDetailPanel({ template }: { template: TemplateSummary }) {
  const goOn = useOnward();
  const fork = useAction();

  async function forkTemplate() {
    const question = `将「${template.name}」添加到本组织？\n将复制为可编辑的数字员工实例。`;
    if (!(await confirm(question))) return;
    const member = memberSignal();
    try {
      const id = await forkOfficialTemplate(template.id);
      goOn(servicePath`/plugins/experts/${id}`);
    } catch (error) {
      if (!member.aborted) await alert(failureText(error, "初始化失败"));
    }
  }

  return (
    <>
      <header className="flex items-center gap-3">
        <h1 className="truncate text-page">{template.name}</h1>
        <Badge variant="outline">官方母版</Badge>
        <code className="min-w-0 flex-1 truncate">{template.slug}</code>
        <Button size="sm" busy={fork.busy} onClick={() => fork.run(forkTemplate)}>
          <Copy aria-hidden />
          初始化
        </Button>
      </header>
      <section className="grid gap-1 rounded-xl border p-4">
        <h2 className="text-ui">说明</h2>
        <p className="text-soft-foreground">
          平台官方数字员工母版，需 Fork 到本组织后才能对话、执行与编辑配置。
        </p>
      </section>
    </>
  );
}
