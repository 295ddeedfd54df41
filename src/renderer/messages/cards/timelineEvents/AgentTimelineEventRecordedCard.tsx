import { RadioTower, TriangleAlert, Undo2 } from "lucide-react";
import { useEffect } from "react";
import { trimmedText } from "@/renderer/client/serviceRecords";
import { CardActions, CardButton, CardOutcome } from "../CardActions";
import { CardBody, CardField, CardFields, CardFrame } from "../CardFrame";
import { CardLink } from "../CardLinks";
import type { CardProps } from "../cardTypes";
import { RetractedEvent } from "./RetractedEvent";
import { create, proposalOf, retract, timelineEvent } from "./timelineEvent";

/** An event that an agent records: it is created as soon as the card is drawn. */
export function AgentTimelineEventRecordedCard({
  payload,
  sessionId,
}: CardProps<"timeline-event-recorded">) {
  const event = timelineEvent("Recorded", sessionId, payload);
  const { mode, created, eventId, url, error } = event.use();
  const recorded = created ?? proposalOf(payload);

  // biome-ignore lint/correctness/useExhaustiveDependencies: it is recorded once, as it was then
  useEffect(() => {
    const { mode: found, error: failed } = event.get();
    if (found === "unknown" || !failed) void create(event, recorded);
  }, [event]);

  if (mode === "retracted") return <RetractedEvent />;
  if ((mode === "pending" || mode === "unknown") && error) {
    return (
      <CardFrame icon={RadioTower} title="时间线事件创建失败">
        <CardBody>
          <p role="alert" className="flex gap-2 text-destructive">
            <TriangleAlert className="mt-0.5" />
            {error}
          </p>
        </CardBody>
        <CardActions>
          <CardButton variant="outline" onClick={() => create(event, recorded)}>
            重试
          </CardButton>
        </CardActions>
      </CardFrame>
    );
  }

  const isCreated = mode === "done" || mode === "retracting";
  const agent = trimmedText(payload.agentName) || "数字员工";
  return (
    <CardFrame
      icon={RadioTower}
      title={isCreated ? `『${agent}』已创建时间线事件 · 组织所有人可见` : "正在创建时间线事件…"}
      busy={!isCreated}
    >
      <CardBody>
        <CardFields>
          <CardField label="标题">{recorded.title}</CardField>
          {recorded.summary && <CardField label="摘要">{recorded.summary}</CardField>}
        </CardFields>
      </CardBody>
      {isCreated && (
        <CardOutcome
          error={error}
          aside={
            eventId && (
              <CardButton
                variant="ghost"
                size="xs"
                icon={Undo2}
                running={mode === "retracting" && "撤销中…"}
                onClick={() => retract(event)}
              >
                撤销
              </CardButton>
            )
          }
        >
          {url ? <CardLink href={url}>查看时间线事件</CardLink> : "已创建"}
        </CardOutcome>
      )}
    </CardFrame>
  );
}
