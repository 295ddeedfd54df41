import {
  AgentKind,
  getAgent,
  listOfficialTemplates,
  type OfficialTemplate,
} from "@/renderer/client/agents/agents";
import { DesktopHttpError } from "@/renderer/client/http";
import { isViewer } from "@/renderer/client/members";
import { type ServiceRecord, textOf } from "@/renderer/client/serviceRecords";
import { startValues } from "./agentFormValues";
import {
  type AgentFacts,
  type AgentFormInitialData,
  isEditableOrgAgent,
  mapAgentFacts,
  mapAgentToFormInitialData,
} from "./agentRecord";

/** An agent that can be edited, or at least read. */
export interface EditableAgent {
  mode: "edit";
  readOnly: boolean;
  initialData: AgentFormInitialData;
  facts: AgentFacts;
}

export type TemplateSummary = Pick<OfficialTemplate, "id" | "name" | "slug">;

/** What a name in the address of the editor stands for. */
type DesktopAgentEditorModel =
  EditableAgent | { mode: "template"; template: TemplateSummary } | { mode: "not_found" };

interface EditorParts {
  /** From the address: an agent's id, or a template's id or slug. */
  id: string;
  agent: ServiceRecord | null;
  /** The user changes nothing in this organisation. */
  isViewing: boolean;
  templates: OfficialTemplate[];
}

export function assembleDesktopAgentEditor(parts: EditorParts): DesktopAgentEditorModel {
  const { id, agent, templates } = parts;
  if (agent && isEditableOrgAgent(agent)) {
    const facts = mapAgentFacts(agent);
    return {
      mode: "edit",
      readOnly: parts.isViewing || !facts.canOperateByUsage,
      initialData: mapAgentToFormInitialData(agent),
      facts,
    };
  }
  const listed =
    templates.find((template) => template.id === id) ??
    templates.find((template) => template.slug === id);
  if (listed) return { mode: "template", template: { ...listed, slug: listed.slug || listed.id } };
  if (agent?.kind !== AgentKind.OFFICIAL_TEMPLATE) return { mode: "not_found" };
  const own = textOf(agent.id) || id;
  const template = { id: own, name: textOf(agent.name) || id, slug: textOf(agent.slug) || own };
  return { mode: "template", template };
}

/** Null for an agent that the user doesn't get: it may still be a template. */
async function findAgent(id: string) {
  try {
    return await getAgent(id);
  } catch (error) {
    if (error instanceof SyntaxError) return null;
    if (!(error instanceof DesktopHttpError)) throw error;
    const { status } = error;
    if (status < 500 && status !== 401) return null;
    throw new Error(`Failed to load agent (${status})`, { cause: error });
  }
}

/** The values of an agent as they are by now. */
export async function loadAgentValues(id: string) {
  const agent = await getAgent(id);
  return agent && startValues(mapAgentToFormInitialData(agent));
}

export async function loadDesktopAgentEditor(id: string) {
  const [agent, isViewing] = await Promise.all([
    findAgent(id),
    // The service has the last word on who may save.
    isViewer().catch(() => false),
  ]);
  const templates = isEditableOrgAgent(agent) ? [] : await listOfficialTemplates();
  return assembleDesktopAgentEditor({ id, agent, isViewing, templates });
}
