import { copyTable } from "./messageTable";

/** Reading and editing the body of an event or a document. */
export const getDocDetailCopy = copyTable(
  {
    metaTitle: "元信息",
    linkedProject: "关联项目",
    editBody: "编辑",
    saveBody: "保存",
    saving: "保存",
    cancelEdit: "取消",
    unsavedLeave: "有未保存的修改，确定离开吗？",
    editorPlaceholder: "在此输入正文…",
    checklistToggleFailed: "无法更新核对项，请稍后重试",
    checklistContentStale: "正文已变更，请刷新页面后再试",
    editorDropHint: "松开以上传附件",
    editorAttachmentUnsupported: "不支持该文件类型（仅图片与 txt/md/csv/json）",
    editorAttachmentUploadFailed: "附件上传失败",
  },
  {
    metaTitle: "Metadata",
    linkedProject: "Project",
    editBody: "Edit",
    saveBody: "Save",
    saving: "Saving…",
    cancelEdit: "Cancel",
    unsavedLeave: "You have unsaved changes. Leave anyway?",
    editorPlaceholder: "Write the document body here…",
    checklistToggleFailed: "Could not update checklist item. Try again.",
    checklistContentStale: "Content changed. Refresh the page and try again.",
    editorDropHint: "Drop to attach files",
    editorAttachmentUnsupported: "Unsupported file type (images and txt/md/csv/json only)",
    editorAttachmentUploadFailed: "Attachment upload failed",
  },
);

/** The card that shows a revision which an agent suggests in the chat. */
export const getDocumentRevisionCardCopy = copyTable(
  { cardTitle: "修订建议" },
  { cardTitle: "Suggestions" },
);

/** Deciding in the document what its revision has proposed. */
export const getDocumentReviewCopy = copyTable(
  {
    next: "下一处",
    lost: (count: number) => `有 ${count} 处原文已不在正文中，或前后有改动，可能已经采纳。`,
    accept: "采纳",
    acceptAll: "全部采纳",
    ignore: "忽略",
  },
  {
    next: "Next",
    lost: (count: number) => `Accepted already, or changed since: ${count}`,
    accept: "Accept",
    acceptAll: "Accept all",
    ignore: "Ignore",
  },
);
