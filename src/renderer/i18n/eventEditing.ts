import { copyTable } from "./messageTable";

/** The dialog for an event's project, publisher and comments. */
export const getEditEventMetadataCopy = copyTable(
  {
    title: "设置",
    description: "修改事件的项目关联和发布者信息。更改将立即生效。",
    projectLabel: "所属项目",
    projectPlaceholder: "选择项目或取消关联",
    noProject: "无项目",
    submittedByLabel: "发布 / 上传者",
    submittedByPlaceholder: "例如：Cursor Agent · model-id",
    submittedByHint: "可选，用于标识创建者或工具（最多 120 字符）",
    commentsEnabledLabel: "开放评论",
    commentsEnabledHint: "关闭后普通成员将无法查看或发表评论；编辑仍可见并可管理。",
    save: "保存更改",
    noPermission: "您没有编辑权限",
    updateFailed: "更新事件元信息失败",
  },
  {
    title: "Settings",
    description: "Change the linked project and publisher label. Changes apply immediately.",
    projectLabel: "Project",
    projectPlaceholder: "Select a project or unlink",
    noProject: "No project",
    submittedByLabel: "Published by",
    submittedByPlaceholder: "e.g. Cursor Agent · model-id",
    submittedByHint: "Optional label for the creator or tool (max 120 characters).",
    commentsEnabledLabel: "Allow comments",
    commentsEnabledHint:
      "When off, regular members cannot read or post; editors can still moderate.",
    save: "Save changes",
    noPermission: "You don’t have permission to edit.",
    updateFailed: "Could not update event metadata",
  },
);

/** The question whether saved text is a silent fix or progress. */
export const getEditEventContentCopy = copyTable(
  {
    saveRevisionTitle: "保存修订",
    saveRevisionDescription: "默认静默修订（不增加「事件更新」）；若记为进展，请填写编辑说明。",
    save: "保存",
    updating: "保存中…",
    updateFailed: "保存失败",

    labels: {
      kindSilent: "静默修订（不增加「事件更新」条目）",
      kindProgress: "记为阶段性进展（出现在详情「事件更新」）",
      editSummaryProgress: "编辑说明（记为进展时必填）",
      kindSilentHint: "静默修订无需填写说明，保存后将写入修订历史。",
    },
  },
  {
    saveRevisionTitle: "Save revision",
    saveRevisionDescription:
      "Default is a silent revision (no Event update entry). Add a note when recording progress.",
    save: "Save",
    updating: "Saving…",
    updateFailed: "Save failed",

    labels: {
      kindSilent: "Silent fix (no timeline update entry)",
      kindProgress: "Record as progress (shown under Event updates)",
      editSummaryProgress: "Edit note (required for progress)",
      kindSilentHint:
        "Silent revisions do not require a note; one will be recorded in revision history.",
    },
  },
);

export const getRevisionHistoryCopy = copyTable(
  {
    title: "修订历史",
    subtitle: "按保存记录列出标题、摘要与正文的修订。",
    empty: "尚无修订记录。",
    expand: "展开差异",
    collapse: "收起",
    progress: "进展",
    silent: "静默",
    agentEdit: "自动/令牌",
    fieldTitle: "标题",
    fieldSummary: "摘要",
    fieldBody: "正文",
  },
  {
    title: "Revision history",
    subtitle: "Each save with an edit note is listed here.",
    empty: "No revisions yet.",
    expand: "Show diff",
    collapse: "Hide",
    progress: "progress",
    silent: "silent",
    agentEdit: "agent/token",
    fieldTitle: "Title",
    fieldSummary: "Summary",
    fieldBody: "Body",
  },
);
