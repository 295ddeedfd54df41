import { useParams } from "react-router";
import { ActionError } from "@/renderer/client/ActionError";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { BackToPlugins } from "@/renderer/client/links/BackToPlugins";
import { together } from "@/renderer/client/loading";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { WorkspaceEmpty, WorkspacePage } from "@/renderer/kit/WorkspacePage";
import { PluginCapabilityEditor } from "./PluginCapabilityEditor";
import { findPluginShelfItem, type PluginShelfItem } from "./shelfItems";
import { usePluginShelf } from "./usePluginShelf";

interface PluginThinDetailPageProps {
  kind: PluginShelfItem["kind"];
  /** From the address: any name by which the item is known. */
  name: string;
}

function PluginThinDetailPage({ kind, name }: PluginThinDetailPageProps) {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const shelf = usePluginShelf();
  const item = findPluginShelfItem([...shelf.installed, ...shelf.market], kind, name);
  const { skills, connections, market } = shelf.sections;
  return (
    <WorkspacePage variant="detail">
      <BackToPlugins />
      <ActionError error={shelf.actionError} />
      {item ? (
        <PluginCapabilityEditor key={`${kind} ${name}`} item={item} shelf={shelf} />
      ) : (
        <LoadedContent
          of={together(kind === "skill" ? skills : connections, market)}
          placeholder={text.pluginDetailLoading}
          empty={
            <WorkspaceEmpty
              isScreen
              title={text.pluginDetailNotFoundTitle}
              description={text.pluginDetailNotFoundDesc}
            />
          }
        />
      )}
    </WorkspacePage>
  );
}

export function PluginSkillPage() {
  return <PluginThinDetailPage kind="skill" name={useParams().slug ?? ""} />;
}

export function PluginConnectionPage() {
  return <PluginThinDetailPage kind="connection" name={useParams().id ?? ""} />;
}

export function PluginLocalPage() {
  return <PluginThinDetailPage kind="local" name={useParams().slug ?? ""} />;
}
