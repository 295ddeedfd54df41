import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { Button } from "@/renderer/kit/Button";
import type { LocalApproval } from "./approvalContext";
import { approvalTitle } from "./approvalTexts";

/** The answers to the host's question, on its card and in the block of a call. */
export function ApprovalButtons({ approval }: { approval: LocalApproval }) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const { pending, busy, justShown, resolve, resolveAlwaysAllow } = approval;
  const disabled = busy || justShown;
  const labelOf = (label: string) => (busy ? text.localApprovalResolving : label);

  return (
    // biome-ignore lint/a11y/useSemanticElements: nothing here is a field
    <div
      role="group"
      aria-label={pending ? approvalTitle(pending, text, approval) : undefined}
      className="flex flex-wrap gap-2 px-2.5 pb-2"
    >
      <Button variant="outline" size="sm" disabled={disabled} onClick={() => resolve(false)}>
        {labelOf(text.localApprovalCancel)}
      </Button>
      {pending?.permission && (
        <Button variant="outline" size="sm" disabled={disabled} onClick={resolveAlwaysAllow}>
          {labelOf(
            pending.kind === "mcp_call"
              ? text.localApprovalAlwaysAllowTool
              : text.localApprovalAlwaysAllow,
          )}
        </Button>
      )}
      <Button size="sm" disabled={disabled} onClick={() => resolve(true)}>
        {labelOf(text.localApprovalConfirm)}
      </Button>
      <small className="basis-full text-muted-foreground text-xs">
        {text.localApprovalInlineHint}
      </small>
    </div>
  );
}
