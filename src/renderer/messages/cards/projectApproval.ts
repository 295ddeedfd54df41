import { recordOrNull, type ServiceRecord, trimmedText } from "@/renderer/client/serviceRecords";
import { isToolPart, toolNameOf, type UiMessagePart } from "@/renderer/messages/chatMessage";
import { isStructuredCardDataPart } from "./structuredCards";

/**
 * Whether the service holds the project request that a card shows. An agent can write the card
 * without having made the request.
 */
export function isProjectApprovalVerified(
  { requestId, proposedName, proposedSlug }: ServiceRecord,
  parts: UiMessagePart[],
) {
  const name = trimmedText(proposedName);
  const slug = trimmedText(proposedSlug);
  return parts.some((part) => {
    if (isStructuredCardDataPart(part)) return part.data.uniqueKey === `project:${requestId}`;
    if (!isToolPart(part) || part.state !== "output-available" || !name || !slug) return false;
    const input = recordOrNull(part.input);
    return (
      toolNameOf(part).replace(/^.*?__(?=.)/, "") === "projects_propose_or_create" &&
      trimmedText(input?.name) === name &&
      trimmedText(input?.slug) === slug
    );
  });
}
