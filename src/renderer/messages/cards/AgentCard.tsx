import type { ComponentType } from "react";
import { ErrorBoundary } from "@/renderer/kit/ErrorBoundary";
import { AgentMarkdown } from "@/renderer/messages/AgentMarkdown";
import type { CardPayloads } from "./cardPayloads";
import type { CardKind, CardSegment } from "./cardTypes";

export interface CardProps<Kind extends CardKind> {
  payload: CardPayloads[Kind];
  sessionId: string | null;
  /** Of a project request: the service really holds it. */
  isVerified: boolean;
}

/** The component of each kind of card. One that has none shows what it was sent. */
const cardComponents: { [Kind in CardKind]?: ComponentType<CardProps<Kind>> } = {};

interface AgentCardProps {
  card: CardSegment;
  sessionId: string | null;
  isVerified: boolean;
}

export function AgentCard({ card: { kind, payload }, ...context }: AgentCardProps) {
  const code = (
    <AgentMarkdown content={`\`\`\`json\n${JSON.stringify(payload, null, 2)}\n\`\`\``} />
  );
  const Card = cardComponents[kind] as ComponentType<CardProps<CardKind>> | undefined;
  if (!Card) return code;
  return (
    <ErrorBoundary name="card" place={kind} draw={() => code}>
      <Card payload={payload} {...context} />
    </ErrorBoundary>
  );
}
