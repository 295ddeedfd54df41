import { RadioTower, TriangleAlert, Undo2 } from "lucide-react";
import { useEffect } from "react";
import { trimmedText } from "@/renderer/messages/plainValues";
import { CardActions, CardButton, CardOutcome } from "../CardActions";
import { CardBody, CardField, CardFields, CardFrame } from "../CardFrame";
import { CardLink } from "../CardLinks";
import type { CardProps } from "../cardTypes";
import { create, retract, timelineEvent } from "./timelineEvent";

/** An event that an agent records: it is created as soon as the card is drawn. */
export function AgentTimelineEventRecordedCard({
  payload,
  sessionId,
}: CardProps<"timeline-event-recorded">) {
  const event = timelineEvent("Recorded", sessionId, payload);
  const { mode, proposal, eventId, url, error } = event.use();

  useEffect(() => {
    if (!event.get().error) void create(event);
  }, [event]);

  if (mode === "retracted") {
    return (
      <CardFrame icon={RadioTower} title="时间线事件已撤销" inactive>
        <CardBody>
          <p>这条时间线事件已被撤销，已从组织时间线收回。</p>
        </CardBody>
      </CardFrame>
    );
  }
  if (mode === "pending" && error) {
    return (
      <CardFrame icon={RadioTower} title="时间线事件创建失败">
        <CardBody>
          <p role="alert" className="flex gap-2 text-destructive">
            <TriangleAlert className="mt-0.5" />
            {error}
          </p>
        </CardBody>
        <CardActions>
          <CardButton variant="outline" onClick={() => create(event)}>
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
          <CardField label="标题">{proposal.title}</CardField>
          {proposal.summary && <CardField label="摘要">{proposal.summary}</CardField>}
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
