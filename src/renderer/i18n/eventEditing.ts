import { copyTable } from "./messageTable";

/** The question whether saved text is a silent fix or progress. */
export const getEditEventContentCopy = copyTable(
  {
    saveRevisionTitle: "保存修订",
    saveRevisionDescription: "默认静默修订（不增加「事件更新」）；若记为进展，请填写编辑说明。",
    save: "保存",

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

    labels: {
      kindSilent: "Silent fix (no timeline update entry)",
      kindProgress: "Record as progress (shown under Event updates)",
      editSummaryProgress: "Edit note (required for progress)",
      kindSilentHint:
        "Silent revisions do not require a note; one will be recorded in revision history.",
    },
  },
);
