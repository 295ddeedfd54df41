import { Check, Send } from "lucide-react";
import { ifText, trimmedText } from "@/renderer/client/serviceRecords";
import { Textarea } from "@/renderer/kit/Textarea";
import { CardActions, CardButton, CardOutcome } from "./CardActions";
import { CardBody, CardFrame } from "./CardFrame";
import { useApprovalStatusSync } from "./cardState";
import { useCardText } from "./cardTexts";
import type { CardProps } from "./cardTypes";
import {
  applyStatus,
  decide,
  fetchStatus,
  outboundMessage,
  textInPlaceOf,
} from "./outboundMessage";

const titles = { approved: "外发消息已确认", rejected: "外发消息已拒绝" };

/** A message to people outside, which goes out only when the user says so. */
export function AgentOutboundPreviewCard({ payload }: CardProps<"communication-preview">) {
  const preview = ifText(payload.messagePreview) ?? "";
  const message = outboundMessage(trimmedText(payload.eventId));
  const { eventId, mode, decided, error } = message.use();
  const isDecided = mode === "approved" || mode === "rejected";
  const textAtFirst = textInPlaceOf(preview, { decided });
  // Another text of the agent is changed on its own.
  const [written, type] = useCardText(`outbound ${eventId} ${preview}`, textAtFirst, isDecided);
  const isUnknown = mode === "unknown";
  useApprovalStatusSync(eventId, mode === "pending" || isUnknown, fetchStatus, (reply) =>
    applyStatus(message, reply),
  );

  const isBusy = mode === "approving" || mode === "rejecting";
  const isOpen = isBusy || isUnknown || mode === "pending";
  const title = isDecided ? titles[mode] : "外发消息待确认";
  /** What is unknown can only be tried again as it was. */
  const offers = (action: "approve" | "reject") => !isUnknown || decided?.action === action;
  const press = (action: "approve" | "reject") =>
    decide(message, { action, text: written, preview });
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
            value={isBusy || isUnknown ? decided?.text : written}
            disabled={isBusy || isUnknown}
            placeholder="待发送文案"
            aria-label="待发送文案"
            className="max-h-80 min-h-24"
            onChange={(event) => type(event.target.value)}
          />
        ) : (
          <p className="whitespace-pre-wrap text-sm/[1.6]">
            {(mode === "approved" && decided?.text) || preview}
          </p>
        )}
        {!isOpen && !isDecided && <p>该审批请求不存在或你无权处理。</p>}
      </CardBody>
      {isOpen && (
        <CardActions error={error}>
          {offers("approve") && (
            <CardButton
              icon={Check}
              running={mode === "approving" && "发送中…"}
              disabled={isBusy}
              onClick={() => press("approve")}
            >
              确认发送
            </CardButton>
          )}
          {offers("reject") && (
            <CardButton
              variant="outline"
              busy={mode === "rejecting"}
              disabled={isBusy}
              onClick={() => press("reject")}
            >
              拒绝
            </CardButton>
          )}
        </CardActions>
      )}
      {mode === "approved" && <CardOutcome>已发送</CardOutcome>}
      {mode === "rejected" && <CardOutcome refused>已拒绝，未发送</CardOutcome>}
    </CardFrame>
  );
}
