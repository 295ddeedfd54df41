import {
  ORG_CONNECTIONS_PATH,
  orgWorkerProfilePath,
} from "@/renderer/client/links/organizationPages";
import { WebLink } from "@/renderer/client/links/WebLink";
import { OnWebSite } from "@/renderer/client/links/webSite";
import { AgentEditSectionHeading } from "../AgentEditSection";
import type { AgentPanelProps } from "./agentPanel";
import { VoiceDeviceCard } from "./worksites/VoiceDeviceCard";

/**
 * The channels in which an agent answers. The service tells them to the web site alone; once it
 * tells them here, too, `WorksiteSection` shows and changes them.
 */
export function AgentWorksitesPanel({ agentId, readOnly }: AgentPanelProps) {
  return (
    <>
      <VoiceDeviceCard readOnly={readOnly} />
      <section className="grid grid-cols-1 gap-3">
        <AgentEditSectionHeading
          title="连接器"
          description="绑定已从市场引入的企业微信等连接器。"
          action={
            <WebLink href={ORG_CONNECTIONS_PATH} className="text-link text-xs hover:underline">
              去连接器市场
            </WebLink>
          }
        />
        <OnWebSite what="工作现场在网站上查看和配置。" href={orgWorkerProfilePath(agentId)} />
      </section>
    </>
  );
}
