import { RadioTower } from "lucide-react";
import { CardActions, CardButton, CardOutcome } from "../CardActions";
import { CardBody, CardField, CardFields, CardFrame } from "../CardFrame";
import { CardLink } from "../CardLinks";
import type { CardProps } from "../cardTypes";
import { RetractedEvent } from "./RetractedEvent";
import { create, dismiss, proposalOf, timelineEvent } from "./timelineEvent";

/** An event that an agent would like to put on the timeline, and the user's answer. */
export function AgentTimelineEventProposalCard({
  payload,
  sessionId,
}: CardProps<"timeline-event-proposal">) {
  const event = timelineEvent("Proposal", sessionId, payload);
  const { mode, created, url, error } = event.use();
  const proposed = proposalOf(payload);

  if (mode === "dismissed") {
    return (
      <CardFrame icon={RadioTower} title="已忽略" inactive>
        <CardBody>
          <p>你选择了暂不创建这条时间线事件。</p>
        </CardBody>
      </CardFrame>
    );
  }

  if (mode === "retracted") return <RetractedEvent />;

  const isCreated = mode === "done";
  const isBusy = mode === "creating";
  const isUnknown = mode === "unknown";
  const shown = mode === "pending" ? proposed : (created ?? proposed);
  const { title, summary, projectSlug, sourceAttachmentIds: files = [] } = shown;
  const body = shown.body?.trim();
  return (
    <CardFrame
      icon={RadioTower}
      title={isCreated ? "时间线事件已创建" : "创建时间线事件 · 组织所有人可见"}
    >
      <CardBody>
        <CardFields>
          <CardField label="标题">{title}</CardField>
          {summary && <CardField label="摘要">{summary}</CardField>}
          {projectSlug && <CardField label="项目">{projectSlug}</CardField>}
          {files.length > 0 && <CardField label="附件">{`${files.length} 个文件`}</CardField>}
        </CardFields>
        {body && (
          <pre className="max-h-40 overflow-y-auto whitespace-pre-wrap rounded-md bg-surface-secondary px-2.5 py-2 font-sans">
            {body}
          </pre>
        )}
      </CardBody>
      {isCreated ? (
        <CardOutcome>
          {url ? <CardLink href={url}>查看时间线事件</CardLink> : "已创建时间线事件"}
        </CardOutcome>
      ) : (
        <CardActions error={error}>
          <CardButton
            disabled={!sessionId}
            running={isBusy && "创建中…"}
            onClick={() => create(event, proposed)}
          >
            确认创建
          </CardButton>
          {!isUnknown && (
            <CardButton
              variant="outline"
              disabled={isBusy}
              onClick={() => dismiss(event, proposed)}
            >
              暂不创建
            </CardButton>
          )}
        </CardActions>
      )}
    </CardFrame>
  );
}
