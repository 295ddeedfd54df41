import { CloudOff } from "lucide-react";
import { lazy, Suspense, useState } from "react";
import { Navigate } from "react-router";
import { ActionError } from "@/renderer/client/ActionError";
import { useIsConnected } from "@/renderer/client/connection";
import type { RuntimeDocument } from "@/renderer/client/documents/documents";
import { stripAgentMetaAppendix } from "@/renderer/client/events/eventPreview";
import { stripDocumentBodyLeadHeading } from "@/renderer/editor/documentBody";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { useAction } from "@/renderer/kit/action";
import { mayLeave, useLeaveGuard } from "@/renderer/kit/leaving";
import { confirm } from "@/renderer/kit/questions";
import { SpokenStatus } from "@/renderer/kit/Status";
import { DocumentConflictBanner } from "./DocumentConflictBanner";
import { DocumentDetails } from "./DocumentDetails";
import { DocumentHeader } from "./DocumentHeader";
import { useDocumentSync } from "./documentSync";
import { hasUnstoredText } from "./documentText";
import { RevisionReviewBar } from "./RevisionReviewBar";
import { useRevisionReview } from "./revisionReview";

// On its way while the document is.
const editor = import("./DocumentRichEditor");
export const DocumentRichEditor = lazy(async () => ({
  default: (await editor).DocumentRichEditor,
}));

/** A document on the screen. The component belongs to this one, with its id as `key`. */
export function OpenDocument({ record }: { record: RuntimeDocument }) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const sync = useDocumentSync(record);
  const isConnected = useIsConnected();
  // An edit that was interrupted goes on.
  const [isEditing, setEditing] = useState(() => hasUnstoredText(sync));
  // Which text counts is to be decided first.
  const review = useRevisionReview(record, sync, !isEditing && !sync.conflict);
  const saving = useAction();
  const deletion = useAction();
  const [isDeleted, setDeleted] = useState(false);
  useLeaveGuard(!isDeleted && (hasUnstoredText(sync) || sync.conflict !== null));

  function edit() {
    setEditing(true);
    // Without an answer, the save finds out.
    sync.catchUp().catch(() => {});
  }

  const save = () =>
    saving.run(async () => {
      await sync.save();
      // What was typed meanwhile is still to be saved.
      setEditing(hasUnstoredText(sync.get()));
    });

  async function cancel() {
    if (hasUnstoredText(sync.get()) && !(await mayLeave())) return;
    sync.cancel();
    saving.reset();
    setEditing(false);
  }

  async function remove() {
    if (!(await confirm(text.docDetailDeleteConfirm, { destructive: true }))) return;
    await deletion.run(async () => {
      await sync.remove();
      setDeleted(true);
    });
  }

  if (isDeleted) return <Navigate to="/docs" replace />;

  const shownBody = isEditing ? sync.body : stripDocumentBodyLeadHeading(sync.body, record.title);
  const isWaiting = sync.storedBody !== null && !saving.busy;
  return (
    <>
      <DocumentHeader
        record={record}
        isEditing={isEditing}
        canSave={sync.canSave}
        isSaving={saving.busy}
        isDeleting={deletion.busy}
        onEdit={edit}
        onSave={save}
        onCancel={cancel}
        onDelete={remove}
      />
      {record.summary && <p className="-mt-3 text-soft-foreground">{record.summary}</p>}
      <div className="flex flex-col gap-x-10 gap-y-6 lg:flex-row">
        <div className="flex min-w-0 flex-1 flex-col gap-4">
          {isEditing || stripAgentMetaAppendix(shownBody).trim() ? (
            <Suspense fallback={<div className="document-rich-editor" />}>
              <DocumentRichEditor
                value={shownBody}
                onChange={sync.setBody}
                editable={isEditing && !deletion.busy}
                placeholder={text.docDetailEditorPlaceholder}
                review={review}
              />
            </Suspense>
          ) : (
            <p className="text-muted-foreground">{text.docDetailNoBody}</p>
          )}
          {/* In sight wherever in a long text the user is. */}
          <div className="sticky bottom-0 z-1 flex flex-col gap-2 bg-background not-empty:py-3">
            {(isWaiting || !isConnected) && !sync.conflict && (
              <SpokenStatus className="flex items-center gap-2 text-muted-foreground">
                <CloudOff aria-hidden />
                {isWaiting ? text.docDetailOfflineDirty : text.docDetailOffline}
              </SpokenStatus>
            )}
            <RevisionReviewBar review={review} />
            {sync.conflict && (
              <DocumentConflictBanner
                currentUpdatedAt={sync.conflict.currentUpdatedAt}
                onKeepLocal={sync.resolveConflictKeepLocal}
                onDiscardLocal={sync.resolveConflictDiscardLocal}
              />
            )}
            <ActionError error={saving.error} />
            <ActionError error={deletion.error} />
          </div>
        </div>
        <DocumentDetails record={record} updatedAt={sync.baseUpdatedAt || record.updatedAt} />
      </div>
    </>
  );
}
