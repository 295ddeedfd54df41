import { FolderOpen } from "lucide-react";
import { useId } from "react";
import { resolveDesktopExternalHref } from "@/renderer/client/links/externalHref";
import { trimmedText } from "@/renderer/client/serviceRecords";
import { Textarea } from "@/renderer/kit/Textarea";
import { CardActions, CardButton, CardOutcome } from "./CardActions";
import { CardBody, CardField, CardFields, CardFrame, codeClasses } from "./CardFrame";
import { CardLink, CopyCardTextButton } from "./CardLinks";
import { useApprovalStatusSync } from "./cardState";
import { useCardText } from "./cardTexts";
import type { CardProps } from "./cardTypes";
import { applyStatus, decide, fetchStatus, projectRequest } from "./projectRequest";

const heads = {
  pending: { title: "项目创建审批" },
  loading: { title: "项目创建审批" },
  unknown: { title: "项目创建审批" },
  approved: { title: "项目已创建" },
  rejected: { title: "请求已拒绝" },
  // In these modes there is nothing to decide; the message says why.
  expired: { title: "项目创建审批已失效", message: "该申请已失效或已在其他端处理" },
  not_found: {
    title: "找不到该审批请求",
    message: "该审批记录可能已被清理，或此对话中的链接已过期。无法在对话内继续操作。",
  },
  unverified: {
    title: "审批请求未创建",
    message: "助手未成功提交项目创建申请，此卡片无效。请让助手重新调用创建项目工具。",
  },
  forbidden: {
    title: "无法处理此审批",
    message: "你没有权限处理该请求。请联系申请人或在管理后台查看。",
  },
  failed: {
    title: "项目创建未成功",
    message: "审批已通过，但创建项目时失败。可在项目管理中重试或联系管理员。",
  },
} satisfies Record<string, { title: string; message?: string }>;

interface DecidedProps {
  isApproved: boolean;
  name: string;
  projectUrl: string | null;
}

function Decided({ isApproved, name, projectUrl }: DecidedProps) {
  const line = `[${isApproved ? "项目已创建" : "请求已拒绝"}] ${name}`;
  const summary = projectUrl ? `${line} - ${resolveDesktopExternalHref(projectUrl)}` : line;
  return (
    <CardOutcome
      refused={!isApproved}
      aside={<CopyCardTextButton text={summary} label="复制摘要" />}
    >
      {!isApproved && "创建请求已拒绝"}
      {isApproved && !projectUrl && "项目创建成功，可以在项目管理中查看"}
      {isApproved && projectUrl && <CardLink href={projectUrl}>查看项目时间线</CardLink>}
    </CardOutcome>
  );
}

/** A project that an agent would like to have, and the user's answer. */
export function AgentProjectApprovalCard({ payload, isVerified }: CardProps<"project-approval">) {
  const name = trimmedText(payload.proposedName);
  const slug = trimmedText(payload.proposedSlug);
  const description = trimmedText(payload.description);
  const request = projectRequest(trimmedText(payload.requestId), slug);
  const { requestId, decided, error, projectUrl, ...state } = request.use();
  const mode = isVerified ? state.mode : "unverified";
  const isDecided = mode === "approved" || mode === "rejected";
  const [note, type] = useCardText(`project ${requestId}`, decided?.note ?? "", isDecided);
  const noteId = useId();
  const isUnknown = mode === "unknown";
  useApprovalStatusSync(requestId, mode === "pending" || isUnknown, fetchStatus, (reply) =>
    applyStatus(request, reply),
  );

  const { title, message }: { title: string; message?: string } = heads[mode];
  const isBusy = mode === "loading";
  /** What is unknown can only be tried again as it was. */
  const offers = (action: "approve" | "reject") => !isUnknown || decided?.action === action;
  const press = (action: "approve" | "reject") => decide(request, { action, note });
  return (
    <CardFrame icon={FolderOpen} title={title} inactive={!!message}>
      <CardBody>
        {message && <p>{message}</p>}
        <CardFields>
          <CardField label="项目名称">{name}</CardField>
          <CardField label="slug">
            <code className={codeClasses}>{slug}</code>
          </CardField>
          {description && <CardField label="说明">{description}</CardField>}
        </CardFields>
        {mode === "pending" && (
          <div className="grid gap-1.5">
            <label htmlFor={noteId} className="text-muted-foreground">
              批复说明（可选）
            </label>
            <Textarea
              id={noteId}
              value={note}
              placeholder="可选备注信息"
              className="max-h-60 min-h-18"
              onChange={(event) => type(event.target.value)}
            />
          </div>
        )}
      </CardBody>
      {(isBusy || isUnknown || mode === "pending") && (
        <CardActions error={error}>
          {offers("approve") && (
            <CardButton running={isBusy && "处理中…"} onClick={() => press("approve")}>
              通过
            </CardButton>
          )}
          {offers("reject") && (
            <CardButton
              variant="outline"
              running={isBusy && "处理中…"}
              onClick={() => press("reject")}
            >
              拒绝
            </CardButton>
          )}
        </CardActions>
      )}
      {isDecided && (
        <Decided isApproved={mode === "approved"} name={name} projectUrl={projectUrl} />
      )}
    </CardFrame>
  );
}
