import { markRead } from "./readMarks";
import { completeDocument, type Document } from "./store/documents";
import { completeEvent, type Project, type TimelineEvent } from "./store/events";
import { newId, store, timeOfChange } from "./store/store";

type NewEvent = Partial<TimelineEvent> & Pick<TimelineEvent, "organizationId" | "title">;

/** Publishes an event; whoever wrote it has read it. */
export function createEvent(written: NewEvent): TimelineEvent {
  const id = newId("evt");
  const event = completeEvent({ id, slug: id, createdAt: timeOfChange(), ...written });
  store.event.set(id, event);
  if (event.createdById) markRead(id, event.createdById);
  return event;
}

export function createProject(organizationId: string, name: string, slug: string): Project {
  const id = newId("prj");
  const project: Project = {
    id,
    organizationId,
    name,
    slug,
    accentColor: null,
    description: null,
    isArchived: false,
    rootFolderId: `${id}root`,
  };
  store.project.set(id, project);
  store.folder.set(project.rootFolderId, {
    id: project.rootFolderId,
    organizationId,
    name,
    parentId: null,
    projectId: id,
  });
  return project;
}

export function createDocument(
  written: Pick<Document, "organizationId" | "title"> & Partial<Document>,
): Document {
  const id = newId("doc");
  const document = completeDocument({
    id,
    slug: `doc-${id}`,
    updatedAt: timeOfChange(),
    ...written,
  });
  store.document.set(id, document);
  return document;
}
