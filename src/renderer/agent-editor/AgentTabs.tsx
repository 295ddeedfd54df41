import { Tab, Tabs, TabsList } from "@/renderer/kit/Tabs";
import { AgentEditEmpty, AgentEditSections } from "./AgentEditSection";
import { LastingTabPanel } from "./LastingTabPanel";
import { AgentAuthoredDraftsPanel } from "./panels/AgentAuthoredDraftsPanel";
import { AgentDocumentBindingsPanel } from "./panels/AgentDocumentBindingsPanel";
import { AgentEventBindingsPanel } from "./panels/AgentEventBindingsPanel";
import { AgentProjectScopePanel } from "./panels/AgentProjectScopePanel";
import { AgentRunsPanel, type AgentRunsPanelProps } from "./panels/AgentRunsPanel";
import { AgentSchedulesPanel, type AgentSchedulesPanelProps } from "./panels/AgentSchedulesPanel";
import { AgentWebWorksitesPanel } from "./panels/AgentWebWorksitesPanel";
import { AgentWorksitesPanel } from "./panels/AgentWorksitesPanel";
import type { AgentPanelProps } from "./panels/agentPanel";

// The tabs whose panels store what is changed in them at once, apart from the form. So the agent
// must be stored itself.

const SaveFirst = ({ toHave }: { toHave: string }) => (
  <AgentEditEmpty>请先保存数字员工，再配置{toHave}。</AgentEditEmpty>
);

export function MemoryTab(agent: AgentPanelProps) {
  if (!agent.agentId) return <SaveFirst toHave="记忆" />;
  return (
    <AgentEditSections>
      <AgentProjectScopePanel {...agent} />
      <AgentAuthoredDraftsPanel {...agent} />
      <AgentDocumentBindingsPanel {...agent} />
      <AgentEventBindingsPanel {...agent} />
    </AgentEditSections>
  );
}

export function WorksiteTab(agent: AgentPanelProps) {
  if (!agent.agentId) return <SaveFirst toHave="工作现场" />;
  return (
    <AgentEditSections>
      <AgentWebWorksitesPanel {...agent} />
      <AgentWorksitesPanel {...agent} />
    </AgentEditSections>
  );
}

export function RunTab(props: AgentSchedulesPanelProps & AgentRunsPanelProps) {
  const { schedules, runs, mayUse, ...agent } = props;
  if (!agent.agentId) return <SaveFirst toHave="定时任务与执行历史" />;
  return (
    <Tabs defaultValue="schedules" className="grid grid-cols-1 gap-4">
      <TabsList aria-label="定时" className="justify-self-start">
        <Tab value="schedules">定时任务</Tab>
        <Tab value="runs">执行历史</Tab>
      </TabsList>
      <LastingTabPanel value="schedules">
        <AgentSchedulesPanel schedules={schedules} {...agent} />
      </LastingTabPanel>
      <LastingTabPanel value="runs">
        <AgentRunsPanel agentId={agent.agentId} runs={runs} mayUse={mayUse} />
      </LastingTabPanel>
    </Tabs>
  );
}
