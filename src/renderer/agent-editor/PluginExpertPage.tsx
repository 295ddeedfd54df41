import { useParams } from "react-router";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { BackToPlugins } from "@/renderer/client/links/BackToPlugins";
import { useLoaded } from "@/renderer/client/loading";
import { callService } from "@/renderer/client/session/calls";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { WorkspaceEmpty, WorkspacePage } from "@/renderer/kit/WorkspacePage";
import { AgentForm } from "./AgentForm";
import { loadDesktopAgentEditor } from "./loadDesktopAgentEditor";

/** One agent of the organisation to edit, or a template to make one from. */
export function PluginExpertPage() {
  const { id = "" } = useParams();
  const text = getDesktopPagesMessages(useLocale().locale);
  const loaded = useLoaded(id, () =>
    callService((credentials) => loadDesktopAgentEditor(id, credentials)),
  );
  const model = loaded.value;
  if (model?.mode === "edit") return <AgentForm key={model.initialData.id} agent={model} />;
  return (
    <WorkspacePage variant="full">
      <BackToPlugins />
      <LoadedContent
        of={loaded}
        placeholder={<p className="text-muted-foreground">{text.pluginDetailLoading}</p>}
      >
        <WorkspaceEmpty
          title={text.pluginDetailNotFoundTitle}
          description={text.pluginDetailNotFoundDesc}
        />
      </LoadedContent>
    </WorkspacePage>
  );
}
