import { copyTable } from "./messageTable";

/** Agent switch, attachments, message actions and feedback. */
export const getAgentChatUiMessages = copyTable(
  {
    agentQuickSwitchAriaLabel: "切换数字员工",
    agentQuickSwitchPopoverTitle: "数字员工",

    attachmentButtonTitle: "上传附件",
    attachmentRemove: "移除附件",
    attachmentPreviewAria: (fileName: string) => `预览附件「${fileName}」`,
    attachmentDropHint: "松开以添加图片或文本附件",
    attachmentTooMany: "每条消息最多 5 个附件",
    attachmentUploadFailed: "附件上传失败",
    attachmentCutOff: "离开时未传完，请重新添加",

    stopGenerationLabel: "停止",
    stopGenerationAriaLabel: "停止生成",
    sessionRemoteControlLabel: "遥控",
    sessionRemoteControlTitle: "允许网页/平板遥控这台电脑的本机工具。默认开；关掉只影响当前会话。",

    messageCopyAriaLabel: "复制回复",
    messageCopiedAriaLabel: "已复制",
    messageRegenerateLabel: "重新生成",
    messageRegenerateAriaLabel: "重新生成此条回复",
    messageRegenerateConfirm: "确定重新生成此条回复吗？\n它之后的对话会一并删除，无法恢复。",
    messageFeedbackMenuAriaLabel: "向平台说明这次的问题。不占用组织词元，也不产生费用。",

    messageFeedbackDialogTitle: "反馈问题",
    messageFeedbackDialogDescription: (sessionId: string) =>
      sessionId.trim() ? `选填。本次会话 ID：${sessionId.trim()}` : "选填。",
    messageFeedbackPlaceholder: "用一句话说明遇到了什么（可不填）",
    messageFeedbackCancel: "取消",
    messageFeedbackSubmit: "提交",
    messageFeedbackSuccess: "已记给平台，谢谢。",
    messageFeedbackFailed: "提交失败，请稍后再试。",
  },
  {
    agentQuickSwitchAriaLabel: "Switch digital worker",
    agentQuickSwitchPopoverTitle: "Digital workers",

    attachmentButtonTitle: "Attach files",
    attachmentRemove: "Remove attachment",
    attachmentPreviewAria: (fileName: string) => `Preview attachment "${fileName}"`,
    attachmentDropHint: "Drop to attach images or text files",
    attachmentTooMany: "Up to 5 attachments per message",
    attachmentUploadFailed: "Attachment upload failed",
    attachmentCutOff: "Not uploaded when you left. Please add it again",

    stopGenerationLabel: "Stop",
    stopGenerationAriaLabel: "Stop generating",
    sessionRemoteControlLabel: "Remote",
    sessionRemoteControlTitle:
      "Allow Web/tablet to use this computer’s local tools. On by default; turning it off only affects this chat.",

    messageCopyAriaLabel: "Copy reply",
    messageCopiedAriaLabel: "Copied",
    messageRegenerateLabel: "Regenerate",
    messageRegenerateAriaLabel: "Regenerate this reply",
    messageRegenerateConfirm:
      "Regenerate this reply?\nAll that was said after it will be deleted for good.",
    messageFeedbackMenuAriaLabel:
      "Send this issue to the Zavik platform. It does not use your org tokens or incur fees.",

    messageFeedbackDialogTitle: "Report a problem",
    messageFeedbackDialogDescription: (sessionId: string) =>
      sessionId.trim() ? `Optional. Session ID: ${sessionId.trim()}` : "Optional.",
    messageFeedbackPlaceholder: "One sentence about what went wrong (optional)",
    messageFeedbackCancel: "Cancel",
    messageFeedbackSubmit: "Submit",
    messageFeedbackSuccess: "Noted for the platform. Thanks.",
    messageFeedbackFailed: "Could not submit. Try again later.",
  },
);
