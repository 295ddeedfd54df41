import { useLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { useDoublePresses } from "@/renderer/kit/doublePresses";
import { useSinglePresses } from "@/renderer/kit/keys";
import { useLostFocus } from "@/renderer/kit/lostFocus";
import { QuestionDialog } from "@/renderer/kit/QuestionDialog";
import { ToastRegion } from "@/renderer/kit/ToastRegion";
import { TooltipBubble } from "@/renderer/kit/Tooltip";
import { AppRoutes } from "./AppRoutes";
import { useLeaveQuestions } from "./leaveQuestions";
import { useSessionExpiredListener } from "./sessionExpiry";

const getQuestionMessages = messageTable(
  { confirmLabel: "确认", cancelLabel: "取消" },
  { confirmLabel: "OK", cancelLabel: "Cancel" },
);

export function App() {
  useSessionExpiredListener();
  useLeaveQuestions();
  useLostFocus();
  useDoublePresses();
  useSinglePresses();
  return (
    <>
      <AppRoutes />
      <QuestionDialog {...getQuestionMessages(useLocale().locale)} />
      <ToastRegion />
      <TooltipBubble />
    </>
  );
}
