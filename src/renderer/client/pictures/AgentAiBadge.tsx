import { useCommonMessages } from "@/renderer/i18n/common";

/** Stands behind the name of an agent. */
export function AgentAiBadge() {
  const text = useCommonMessages();
  return (
    <span
      role="img"
      title={text.aiBadgeAria}
      aria-label={text.aiBadgeAria}
      className="shrink-0 rounded-sm bg-bead-unread/14 px-1 py-px font-semibold text-3xs text-link"
    >
      {text.aiBadge}
    </span>
  );
}
