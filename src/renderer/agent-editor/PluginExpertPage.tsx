import { useParams } from "react-router";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { BackToPlugins } from "@/renderer/client/links/BackToPlugins";
import { useLoaded } from "@/renderer/client/loading";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { ErrorBoundary } from "@/renderer/kit/ErrorBoundary";
import { WorkspaceEmpty, WorkspacePage } from "@/renderer/kit/WorkspacePage";
import { AgentForm } from "./AgentForm";
import { FallbackAgentEditor } from "./FallbackAgentEditor";
import { type EditableAgent, loadDesktopAgentEditor } from "./loadDesktopAgentEditor";
import { OfficialTemplateDetailPanel } from "./OfficialTemplateDetailPanel";

/** One agent of the organisation to edit, or a template to make one from. */
export function PluginExpertPage() {
  const { id = "" } = useParams();
  const text = getDesktopPagesMessages(useLocale().locale);
  const loaded = useLoaded(id, () => loadDesktopAgentEditor(id));
  const model = loaded.value;
  if (model?.mode === "edit") return <AgentEditor key={model.initialData.id} agent={model} />;
  return (
    <WorkspacePage variant="full">
      <BackToPlugins />
      <LoadedContent of={loaded} placeholder={text.pluginDetailLoading}>
        {model?.mode === "template" ? (
          <OfficialTemplateDetailPanel template={model.template} />
        ) : (
          <WorkspaceEmpty
            isScreen
            title={text.pluginDetailNotFoundTitle}
            description={text.pluginDetailNotFoundDesc}
          />
        )}
      </LoadedContent>
    </WorkspacePage>
  );
}

/** What an agent holds may be more than its form can show; the simpler one still can. */
function AgentEditor({ agent }: { agent: EditableAgent }) {
  const { initialData, readOnly } = agent;
  return (
    <ErrorBoundary
      name="plugin-expert"
      place={initialData.id}
      draw={() => (
        <WorkspacePage>
          <BackToPlugins />
          <FallbackAgentEditor initialData={initialData} readOnly={readOnly} />
        </WorkspacePage>
      )}
    >
      <AgentForm agent={agent} />
    </ErrorBoundary>
  );
}
