import { Check, Send } from "lucide-react";
import { Textarea } from "@/renderer/kit/Textarea";
import { trimmedText } from "@/renderer/messages/plainValues";
import { CardActions, CardButton, CardOutcome } from "./CardActions";
import { CardBody, CardFrame } from "./CardFrame";
import { useApprovalStatusSync } from "./cardState";
import type { CardProps } from "./cardTypes";
import { applyStatus, decide, fetchStatus, outboundMessage } from "./outboundMessage";

const titles = { approved: "外发消息已确认", rejected: "外发消息已拒绝" };

/** A message to people outside, which goes out only when the user says so. */
export function AgentOutboundPreviewCard({ payload }: CardProps<"communication-preview">) {
  const { messagePreview } = payload;
  const preview = typeof messagePreview === "string" ? messagePreview : "";
  const message = outboundMessage(trimmedText(payload.eventId), preview);
  const { eventId, mode, text, error } = message.use();
  useApprovalStatusSync(eventId, mode === "pending", fetchStatus, (reply) =>
    applyStatus(message, reply),
  );

  const isBusy = mode === "approving" || mode === "rejecting";
  const isOpen = isBusy || mode === "pending";
  const isDecided = mode === "approved" || mode === "rejected";
  const title = isDecided ? titles[mode] : "外发消息待确认";
  return (
    <CardFrame
      icon={Send}
      iconClass="text-bead-warning"
      title={title}
      inactive={!isOpen && !isDecided}
    >
      <CardBody>
        {isOpen ? (
          <Textarea
            value={text}
            disabled={isBusy}
            placeholder="待发送文案"
            aria-label="待发送文案"
            className="max-h-80 min-h-24"
            onChange={(event) => message.change({ text: event.target.value })}
          />
        ) : (
          <p className="whitespace-pre-wrap text-sm/[1.6]">
            {mode === "approved" ? text : preview}
          </p>
        )}
        {!isOpen && !isDecided && <p>该审批请求不存在或你无权处理。</p>}
      </CardBody>
      {isOpen && (
        <CardActions error={error}>
          <CardButton
            icon={Check}
            running={mode === "approving" && "发送中…"}
            disabled={isBusy}
            onClick={() => decide(message, "approve")}
          >
            确认发送
          </CardButton>
          <CardButton
            variant="outline"
            busy={mode === "rejecting"}
            disabled={isBusy}
            onClick={() => decide(message, "reject")}
          >
            拒绝
          </CardButton>
        </CardActions>
      )}
      {mode === "approved" && <CardOutcome>已发送</CardOutcome>}
      {mode === "rejected" && <CardOutcome refused>已拒绝，未发送</CardOutcome>}
    </CardFrame>
  );
}
