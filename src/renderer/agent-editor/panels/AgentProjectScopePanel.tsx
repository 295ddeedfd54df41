import { ChevronDown, X } from "lucide-react";
import { ActionError } from "@/renderer/client/ActionError";
import { getRuntimeAgentProjectScope, scopeAgentToProject } from "@/renderer/client/agents/agents";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { orgWorkerProfilePath } from "@/renderer/client/links/organizationPages";
import { OnWebSite } from "@/renderer/client/links/webSite";
import { useLoaded, useRenewed } from "@/renderer/client/loading";
import { listRuntimeProjects, type RuntimeProject } from "@/renderer/client/projects";
import { Badge } from "@/renderer/kit/Badge";
import { Button } from "@/renderer/kit/Button";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { Label } from "@/renderer/kit/Label";
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from "@/renderer/kit/Popover";
import { AgentEditEmpty, AgentEditSectionHeading } from "../AgentEditSection";
import type { AgentPanelProps } from "./agentPanel";
import { loadMemoryPanelResource, usePanelOrders } from "./panelCalls";

/** Null while the service doesn't tell them. */
async function listOpenProjects() {
  const list = await listRuntimeProjects();
  return list.ok ? list.projects.filter(({ isArchived }) => !isArchived) : null;
}

/** The projects that an agent may search. */
export function AgentProjectScopePanel({ agentId, readOnly }: AgentPanelProps) {
  const { value: projects } = useRenewed(useLoaded(agentId, listOpenProjects));
  const scope = useRenewed(
    useLoaded(agentId, () => loadMemoryPanelResource(() => getRuntimeAgentProjectScope(agentId))),
  );
  const orders = usePanelOrders(scope.reload);
  const selected = scope.value ?? [];

  function toggleProject(projectId: string) {
    const searched = !selected.includes(projectId);
    const apply = (ids: string[]) => {
      const others = ids.filter((id) => id !== projectId);
      return searched ? [...others, projectId] : others;
    };
    void orders.order(
      projectId,
      "保存失败",
      () => scope.change(apply, () => scopeAgentToProject(agentId, { projectId, searched })),
      scope.reload,
    );
  }

  const hasProjects = projects && projects.length > 0;
  const choice =
    selected.length > 0 ? `已选择 ${selected.length} 个项目` : "未选择项目，仅检索共用文档";
  return (
    <section className="grid grid-cols-1 gap-3">
      <AgentEditSectionHeading
        title="可检索项目范围"
        description="RAG 额外检索的项目，默认仅检索组织共用文档。"
        action={
          hasProjects &&
          scope.value && (
            <ProjectPicker {...{ projects, selected, readOnly }} onToggle={toggleProject} />
          )
        }
      />
      <ActionError error={orders.error} />
      <LoadedContent of={scope} placeholder="加载可检索项目范围…">
        {projects === null && (
          <OnWebSite what={`${choice}。项目在网站上选择。`} href={orgWorkerProfilePath(agentId)} />
        )}
        {projects?.length === 0 && (
          <AgentEditEmpty>当前组织暂无可选项目。请先在「项目管理」中创建项目。</AgentEditEmpty>
        )}
        {hasProjects && selected.length > 0 && (
          <ul className="flex flex-wrap gap-2">
            {projects
              .filter(({ id }) => selected.includes(id))
              .map(({ id, name }) => (
                <li key={id}>
                  <Badge variant="secondary">
                    {name}
                    <button
                      type="button"
                      aria-label={`移除 ${name}`}
                      disabled={readOnly}
                      className="ml-1 rounded-sm"
                      onClick={() => toggleProject(id)}
                    >
                      <X aria-hidden className="size-3" />
                    </button>
                  </Badge>
                </li>
              ))}
          </ul>
        )}
      </LoadedContent>
    </section>
  );
}

interface ProjectPickerProps {
  projects: RuntimeProject[];
  selected: string[];
  readOnly: boolean;
  onToggle(projectId: string): void;
}

function ProjectPicker({ projects, selected, readOnly, onToggle }: ProjectPickerProps) {
  return (
    <Popover>
      <PopoverTrigger render={<Button variant="outline" size="xs" />}>
        {selected.length > 0 ? `已选择 ${selected.length} 个项目` : "未选择（仅共用文档）"}
        <ChevronDown aria-hidden />
      </PopoverTrigger>
      <PopoverContent className="grid min-w-60 gap-1">
        <PopoverTitle className="text-muted-foreground text-xs">选择项目</PopoverTitle>
        {projects.map(({ id, name, slug }) => (
          <Label key={id} className="min-h-8 font-normal">
            <Checkbox
              checked={selected.includes(id)}
              disabled={readOnly}
              onCheckedChange={() => onToggle(id)}
            />
            <span className="min-w-0 flex-1 truncate">{name}</span>
            <code className="font-mono text-muted-foreground text-xs">{slug}</code>
          </Label>
        ))}
      </PopoverContent>
    </Popover>
  );
}
