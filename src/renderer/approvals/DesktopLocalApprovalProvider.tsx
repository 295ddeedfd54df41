import { type ReactNode, useEffect, useEffectEvent, useMemo, useRef } from "react";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { isWriting, useKeyLayer } from "@/renderer/kit/keys";
import { useJustShown } from "@/renderer/kit/settled";
import { readableText } from "@/renderer/kit/spoken";
import { sayInChat } from "@/renderer/messages/sayInChat";
import { CallQuestionProvider } from "@/renderer/messages/tools/callQuestion";
import { alwaysAllowLocalApproval, resolveLocalApproval } from "./answer";
import { DesktopLocalApprovalContext, type LocalApproval } from "./approvalContext";
import { approvalTitle } from "./approvalTexts";
import { CallQuestion } from "./CallQuestion";
import {
  ensureDesktopLocalApprovalIpc,
  selectPendingForSession,
  useDesktopLocalApprovalStore,
} from "./localApprovals";

/** Whether the middle of it can be seen. */
function isInView(element: Element | null) {
  if (!element) return false;
  const { left, top, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}

interface DesktopLocalApprovalProviderProps {
  sessionId: string | null;
  /** Only the pane that has the user's attention takes keys. */
  isFocused: boolean;
  /** A coding agent on this computer answers in the chat, and which one. */
  localCliSession?: boolean;
  localCliProvider?: string | null;
  children: ReactNode;
}

/** Lets a chat ask the user before something runs on this computer. */
export function DesktopLocalApprovalProvider({
  sessionId,
  isFocused,
  localCliSession = false,
  localCliProvider = null,
  children,
}: DesktopLocalApprovalProviderProps) {
  useEffect(ensureDesktopLocalApprovalIpc, []);
  const pending = useDesktopLocalApprovalStore(({ queue }) =>
    selectPendingForSession(queue, sessionId),
  );
  const busy = useDesktopLocalApprovalStore(({ answering }) =>
    answering.includes(pending?.requestId ?? ""),
  );
  // The host may add to a question that is shown already, which brings one more button between the others.
  const justShown = useJustShown(pending ?? undefined);
  const answerable = busy || justShown ? null : pending;
  const place = useRef<HTMLDivElement>(null);

  const approval: LocalApproval = useMemo(
    () => ({
      pending,
      place,
      busy,
      justShown,
      resolve(approved) {
        if (answerable) void resolveLocalApproval(answerable, approved);
      },
      resolveAlwaysAllow() {
        if (answerable) void alwaysAllowLocalApproval(answerable);
      },
      localCliSession,
      localCliProvider,
    }),
    [pending, busy, justShown, answerable, localCliSession, localCliProvider],
  );

  const text = getDesktopAgentMessages(useLocale().locale);
  const sayQuestion = useEffectEvent(() => {
    if (!answerable || !place.current) return;
    const title = approvalTitle(answerable, text, approval);
    sayInChat(place.current, `${title}\n${readableText(place.current)}`, { isUrgent: true });
  });
  const askedId = answerable?.requestId;
  useEffect(() => {
    if (askedId) sayQuestion();
  }, [askedId]);

  // The layer stands from the beginning, below whatever opens over the chat later.
  useKeyLayer((event) => {
    const { key, ctrlKey, metaKey } = event;
    // In a text it is meant to send that, and the text may say no.
    const allows = key === "Enter" && (ctrlKey || metaKey) && !isWriting(event);
    if (!isFocused || !answerable || !(allows || key === "Escape")) return false;
    if (!isInView(place.current)) return false;
    approval.resolve(allows);
    return true;
  });

  return (
    <DesktopLocalApprovalContext value={approval}>
      <CallQuestionProvider value={CallQuestion}>{children}</CallQuestionProvider>
    </DesktopLocalApprovalContext>
  );
}
