import { type ComponentType, useState } from "react";
import { ErrorBoundary } from "@/renderer/kit/ErrorBoundary";
import { AgentMarkdown } from "@/renderer/messages/AgentMarkdown";
import {
  AgentCursorCloudResultCard,
  AgentCursorCloudStatusCard,
  AgentCursorCloudTimelineCard,
} from "./AgentCursorCloudCards";
import { AgentDocumentRevisionCard } from "./AgentDocumentRevisionCard";
import { AgentEventCard } from "./AgentEventCard";
import { AgentOutboundPreviewCard } from "./AgentOutboundPreviewCard";
import { AgentProjectApprovalCard } from "./AgentProjectApprovalCard";
import { AgentResourceListCard } from "./AgentResourceListCard";
import { LastTitleContext } from "./CardFrame";
import type { CardKind, CardProps, CardSegment } from "./cardTypes";
import { AgentMcpConnectionDraftCard } from "./mcpConnections/AgentMcpConnectionDraftCard";
import { AgentTimelineEventProposalCard } from "./timelineEvents/AgentTimelineEventProposalCard";
import { AgentTimelineEventRecordedCard } from "./timelineEvents/AgentTimelineEventRecordedCard";

const cardComponents: { [Kind in CardKind]: ComponentType<CardProps<Kind>> } = {
  "event-card": AgentEventCard,
  "timeline-event-proposal": AgentTimelineEventProposalCard,
  "timeline-event-recorded": AgentTimelineEventRecordedCard,
  "project-approval": AgentProjectApprovalCard,
  "mcp-connection-draft": AgentMcpConnectionDraftCard,
  "resource-list": AgentResourceListCard,
  "communication-preview": AgentOutboundPreviewCard,
  "document-revision": AgentDocumentRevisionCard,
  "cursor-cloud-status": AgentCursorCloudStatusCard,
  "cursor-cloud-result": AgentCursorCloudResultCard,
  "cursor-cloud-timeline": AgentCursorCloudTimelineCard,
};

interface AgentCardProps {
  card: CardSegment;
  sessionId: string | null;
  isVerified: boolean;
}

export function AgentCard({ card: { kind, payload }, ...context }: AgentCardProps) {
  const Card = cardComponents[kind] as ComponentType<CardProps<CardKind>>;
  const [lastTitle] = useState<{ title?: string }>({});
  // A card that fails shows what it was sent.
  const drawPayload = () => (
    <AgentMarkdown content={`\`\`\`json\n${JSON.stringify(payload, null, 2)}\n\`\`\``} />
  );
  return (
    <ErrorBoundary name="card" place={kind} draw={drawPayload}>
      <LastTitleContext value={lastTitle}>
        <Card payload={payload} {...context} />
      </LastTitleContext>
    </ErrorBoundary>
  );
}
