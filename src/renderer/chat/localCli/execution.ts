import { formatDesktopAgentMessage, getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import type { AppLocale } from "@/renderer/i18n/locale";
import { isIncompleteToolPart, isToolPart, type UiMessage } from "@/renderer/messages/chatMessage";
import type { LocalCliExecutionStatus } from "@/renderer/messages/DesktopMessageRow";

/** What a coding agent is busy with, as far as its answer shows. Thoughts alone don't count. */
function deriveLocalCliExecutionPhase(messages: UiMessage[]) {
  const answer = messages.at(-1);
  const last =
    answer?.role === "assistant"
      ? answer.parts.findLast(
          (part) => isToolPart(part) || (part.type === "text" && part.text.trim()),
        )
      : undefined;
  if (!last) return "thinking";
  return isToolPart(last) && isIncompleteToolPart(last) ? "tool" : "responding";
}

/** The line that stands for a turn while it has nothing else to show. */
export function localCliExecutionStatus(
  messages: UiMessage[],
  providerLabel: string,
  locale: AppLocale,
): LocalCliExecutionStatus | null {
  const { cliModel, cliNotice: notice = "" } =
    messages.findLast(({ role }) => role === "assistant")?.metadata ?? {};
  const phase = deriveLocalCliExecutionPhase(messages);
  if (phase === "responding" && !notice) return null;
  const text = getDesktopAgentMessages(locale);
  const provider = [providerLabel, cliModel?.trim()].filter(Boolean).join(" · ");
  const doing = phase === "tool" ? text.localCliTool : text.localCliThinking;
  return {
    phase: phase === "responding" ? "tool" : phase,
    text: formatDesktopAgentMessage(notice ? text.localCliRetrying : doing, { provider, notice }),
    label: formatDesktopAgentMessage(text.localCliExecutingAria, { provider }),
  };
}
