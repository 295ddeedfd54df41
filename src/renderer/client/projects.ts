export interface RuntimeProject {
  id: string;
  name: string;
  slug: string;
  description: string | null;
  accentColor: string | null;
  eventCount?: number;
  isArchived?: boolean;
}

type ProjectList = { ok: true; projects: RuntimeProject[] } | { ok: false; error: string };

/**
 * The projects to choose among. The service lists them only for a session of the web application,
 * which this client never has.
 */
export async function listRuntimeProjects(): Promise<ProjectList> {
  return { ok: false, error: "Unauthorized" };
}
