import { WebLink } from "@/renderer/client/links/WebLink";
import { getAdminUiMessages } from "@/renderer/i18n/admin";
import { useLocale } from "@/renderer/i18n/locale";
import { ConceptHelpTooltip } from "./ConceptHelpTooltip";

/** Explains who can see and use an agent with each scope. */
export function VisibilityHelp() {
  const text = getAdminUiMessages(useLocale().locale);
  return (
    <ConceptHelpTooltip aria-label={text.agentVisibilitySelectorHelpAria}>
      <p>{text.agentVisibilitySelectorHelpSelf}</p>
      <p>{text.agentVisibilitySelectorHelpSubjects}</p>
      <p>{text.agentVisibilitySelectorHelpOrg}</p>
      <WebLink href="/help/digital-employee-visibility" className="w-fit text-link hover:underline">
        {text.agentVisibilitySelectorHelpLink}
      </WebLink>
    </ConceptHelpTooltip>
  );
}
