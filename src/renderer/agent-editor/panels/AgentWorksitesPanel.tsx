import type { AgentPanelProps } from "./agentPanel";
import { VoiceDeviceCard } from "./worksites/VoiceDeviceCard";
import { WorksiteSection } from "./worksites/WorksiteSection";
import { desktopWeixin } from "./worksites/weixinConnection";
import { desktopWorksites } from "./worksites/worksites";

/** The channels in which an agent answers. */
export function AgentWorksitesPanel(agent: AgentPanelProps) {
  return (
    <>
      <VoiceDeviceCard readOnly={agent.readOnly} />
      <WorksiteSection {...agent} calls={desktopWorksites} weixin={desktopWeixin} />
    </>
  );
}
