import { useLocale } from "./locale";
import { copyTable } from "./messageTable";

export const getCommonMessages = copyTable(
  {
    copySuccess: "已复制到剪贴板",
    copyFail: "复制失败，请手动选择文本",
    download: "下载",
    downloadChooseFormatAria: "选择下载格式",
    downloadFormatMarkdown: "Markdown（.md）",
    downloadFormatPdf: "PDF（.pdf）",
    downloadFailed: "下载失败，请稍后重试",
    aiBadge: "AI",
    aiBadgeAria: "数字员工",
  },
  {
    copySuccess: "Copied to clipboard",
    copyFail: "Copy failed — select text manually",
    download: "Download",
    downloadChooseFormatAria: "Choose download format",
    downloadFormatMarkdown: "Markdown (.md)",
    downloadFormatPdf: "PDF (.pdf)",
    downloadFailed: "Download failed. Please try again.",
    aiBadge: "AI",
    aiBadgeAria: "Digital worker",
  },
);

export function useCommonMessages() {
  return getCommonMessages(useLocale().locale);
}
