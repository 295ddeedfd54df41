import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { WorkspaceHeader, WorkspacePage } from "@/renderer/kit/WorkspacePage";

export function PluginExpertPage() {
  const text = getDesktopShellMessages(useLocale().locale);
  return (
    <WorkspacePage>
      <WorkspaceHeader title={text.navPlugins} description={text.navContextPlugins} />
    </WorkspacePage>
  );
}
