import { copyTable } from "./messageTable";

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
