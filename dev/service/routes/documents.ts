import { createHash } from "node:crypto";
import { type Base, bodyOf, type Call, recordOf, refusal, requireEditor } from "../call";
import { createDocument } from "../creations";
import { pageOf } from "../paging";
import type { Document, Folder } from "../store/documents";
import { select, store, timeOfChange } from "../store/store";
import { addressOf, attachmentReply, keepUpload } from "../uploads";

export function serveDocuments(runtime: Base, web: Base): void {
  runtime.get("/v1/documents/browse", (call) => {
    const { folderId, includeDrafts } = call.req.query();
    return call.json(
      folderId ? browseFolder(call, folderId, includeDrafts === "true") : browseRoot(call),
    );
  });

  runtime.get("/v1/documents/by-slug/:slug", (call) => {
    const [document] = documentsOf(call, (row) => row.slug === call.req.param("slug"));
    if (!document) throw refusal(404, "文档不存在");
    return call.json({ document: documentReply(document) });
  });

  runtime.post("/v1/documents", async (call) => {
    requireEditor(call);
    const { title, summary, folderId } = await bodyOf<Document>(call);
    if (!title?.trim()) throw refusal(400, "标题不能为空");
    const document = createDocument({
      organizationId: call.get("organization").id,
      authorUserId: call.get("user").id,
      title,
      summary: summary ?? "",
      folderId: folderId ? recordOf(call, store.folder, folderId).id : null,
    });
    return call.json({ document: documentReply(document) });
  });

  runtime.patch("/v1/documents/by-id/:id", async (call) => {
    const document = documentOf(call);
    requireEditor(call);
    const { body, expectedUpdatedAt } = await bodyOf<{ body: string; expectedUpdatedAt: string }>(
      call,
    );
    if (expectedUpdatedAt !== undefined && expectedUpdatedAt !== document.updatedAt) {
      const currentUpdatedAt = document.updatedAt;
      return call.json({ error: "文档已被更新，请先查看最新内容", currentUpdatedAt }, 409);
    }
    document.body = body ?? document.body;
    document.updatedAt = timeOfChange();
    return call.json({ document: documentReply(document) });
  });

  const removeDocument = (call: Call) => {
    const { id } = documentOf(call);
    requireEditor(call);
    store.document.delete(id);
    for (const agent of store.agent.values()) {
      agent.boundDocumentIds = agent.boundDocumentIds.filter((bound) => bound !== id);
    }
    return call.json({});
  };
  runtime.delete("/v1/documents/by-id/:id", removeDocument);
  web.delete("/api/documents/:id", removeDocument);

  web.get("/api/documents", (call) => {
    const { query = "", limit = "20" } = call.req.query();
    const found = documentsOf(call, ({ title }) =>
      title.toLowerCase().includes(query.toLowerCase()),
    );
    return call.json({
      documents: found.slice(0, Number(limit)).map(({ id, title, slug }) => ({ id, title, slug })),
    });
  });

  web.post("/api/documents/:id/images", async (call) => {
    documentOf(call);
    const { sha256 } = await call.req.parseBody();
    const file = await keepUpload(call, "documentImage", "images");
    if (createHash("sha256").update(file.bytes).digest("hex") !== sha256) {
      store.file.delete(file.id);
      throw refusal(400, "文件在传输中损坏，请重试");
    }
    return call.json({ image: { url: addressOf(file) } });
  });

  web.post("/api/documents/:id/attachments", async (call) => {
    documentOf(call);
    const file = await keepUpload(call, "documentAttachment", "imagesAndTexts");
    return call.json({ attachment: attachmentReply(file) });
  });
}

function documentOf(call: Call): Document {
  return recordOf(call, store.document, call.req.param("id"));
}

/** The documents that the user may see: drafts only by the user or by one of the user's agents. */
function documentsOf(call: Call, fits: (document: Document) => boolean): Document[] {
  const userId = call.get("user").id;
  return select(store.document, (document) => {
    const { organizationId, isPublished, authorUserId, authorAgentId } = document;
    const author = authorUserId ?? store.agent.get(authorAgentId ?? "")?.createdById;
    return (
      organizationId === call.get("organization").id &&
      (isPublished || author === userId) &&
      fits(document)
    );
  });
}

function browseRoot(call: Call) {
  const organizationId = call.get("organization").id;
  const published = documentsOf(call, ({ isPublished }) => isPublished);
  const projects = select(
    store.project,
    (project) => project.organizationId === organizationId && !project.isArchived,
  );
  return {
    mode: "root",
    recentDocs: entries(published).slice(0, 10),
    draftDocs: entries(documentsOf(call, ({ isPublished }) => !isPublished)),
    orgRootDocs: entries(published.filter(({ folderId }) => folderId === null)),
    projects: projects.map(({ id, name, rootFolderId }) => ({
      project: { id, name },
      rootFolderId,
    })),
  };
}

function browseFolder(call: Call, folderId: string, includeDrafts: boolean) {
  const folder = recordOf(call, store.folder, folderId);
  return {
    mode: "folder",
    breadcrumbs: pathTo(folder),
    childFolders: select(store.folder, ({ parentId }) => parentId === folder.id).map(folderReply),
    documents: entries(
      documentsOf(
        call,
        (document) => document.folderId === folder.id && (document.isPublished || includeDrafts),
      ),
    ),
  };
}

/** List entries, the latest first. */
function entries(documents: Document[]) {
  const { rows } = pageOf(documents, (document) => document.updatedAt, documents.length);
  return rows.map(({ id, slug, title, summary, updatedAt }) => ({
    id,
    slug,
    title,
    summary,
    updatedAt,
  }));
}

function folderReply({ id, name }: Folder) {
  return { id, name };
}

/** The folders from the top one down to this one. */
function pathTo(folder: Folder | undefined): { id: string; name: string }[] {
  if (!folder) return [];
  return [...pathTo(store.folder.get(folder.parentId ?? "")), folderReply(folder)];
}

function documentReply(document: Document) {
  const { organizationId, ...sent } = document;
  const folder = store.folder.get(document.folderId ?? "");
  const project = store.project.get(folder?.projectId ?? "");
  return {
    ...sent,
    project: project
      ? { id: project.id, name: project.name, accentColor: project.accentColor }
      : null,
    locationBreadcrumbs: pathTo(folder),
  };
}
