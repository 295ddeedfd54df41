import { Circle, CircleCheck, CircleX, Cloud, ListTree, LoaderCircle } from "lucide-react";
import type { ReactNode } from "react";
import { trimmedText } from "@/renderer/client/serviceRecords";
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from "@/renderer/kit/Collapsible";
import { cn } from "@/renderer/kit/classes";
import { CardLink } from "./CardLinks";
import type { CardProps } from "./cardTypes";
import { branchesOf, buildCursorCloudAgentUrl, CURSOR_AGENTS_URL } from "./cursorCloud";

const UNNAMED = "Cursor 云端";

type Phase = "finished" | "failed" | "running" | "unknown";

const phases: Record<string, Phase> = {
  finished: "finished",
  completed: "finished",
  error: "failed",
  cancelled: "failed",
  expired: "failed",
  starting: "running",
  creating: "running",
  running: "running",
};

const phaseOf = (status: string) => phases[status.trim().toLowerCase()] ?? "unknown";

function StatusIcon({ status }: { status: string }) {
  const phase = phaseOf(status);
  if (phase === "finished") return <CircleCheck className="text-success" />;
  if (phase === "failed") return <CircleX className="text-destructive" />;
  if (phase === "running") return <LoaderCircle className="animate-spin text-primary" />;
  return <Cloud className="text-sky" />;
}

/** How far an agent in the Cursor cloud has come. */
export function AgentCursorCloudStatusCard({ payload }: CardProps<"cursor-cloud-status">) {
  const { status, label, agentId } = payload;
  const url = buildCursorCloudAgentUrl(trimmedText(agentId));
  return (
    <div
      role="status"
      aria-live="off"
      className="flex items-center gap-2 rounded-lg border border-sky/25 bg-sky/6 px-3 py-2"
    >
      <StatusIcon status={status} />
      <b className="min-w-0 flex-1 truncate">{label.trim() || UNNAMED}</b>
      {url && <CardLink href={url}>打开 Cursor</CardLink>}
    </div>
  );
}

/** The steps that it has reported, for those who want to see them. */
export function AgentCursorCloudTimelineCard({ payload }: CardProps<"cursor-cloud-timeline">) {
  const { steps } = payload;
  return (
    <Collapsible className="rounded-lg border">
      <CollapsibleTrigger className="h-auto min-h-8 px-3 py-1.5 *:whitespace-normal">
        <ListTree className="mr-2 inline align-[-3px]" />
        查看 Cursor 云端执行过程（{steps.length} 步）
      </CollapsibleTrigger>
      <CollapsibleContent render={<ol />} className="grid gap-1.5 border-t px-3 py-2.5">
        {steps.map(({ seq, status, label }) => {
          const isSettled = ["finished", "failed"].includes(phaseOf(status));
          return (
            <li key={`${seq} ${label}`} className="flex items-center gap-2">
              {isSettled ? (
                <StatusIcon status={status} />
              ) : (
                <Circle className="text-muted-foreground/60" />
              )}
              {label || UNNAMED}
            </li>
          );
        })}
      </CollapsibleContent>
    </Collapsible>
  );
}

interface ResultBoxProps {
  caption: string;
  /** The name of the branch. */
  name?: string;
  failed?: boolean;
  children: ReactNode;
}

function ResultBox({ caption, name, failed, children }: ResultBoxProps) {
  return (
    <div
      className={cn(
        "wrap-anywhere flex flex-wrap items-center gap-x-3 gap-y-1 rounded-lg border px-3 py-2.5",
        failed ? "border-destructive/25 bg-destructive/6" : "bg-surface",
      )}
    >
      <small className="basis-full text-muted-foreground text-xs">{caption}</small>
      {name && <b className="min-w-0 flex-1">{name}</b>}
      {children}
    </div>
  );
}

/** What it has brought: a branch to go on with, and pull requests. */
export function AgentCursorCloudResultCard({ payload }: CardProps<"cursor-cloud-result">) {
  const branches = branchesOf(payload);
  const primary = branches.find(({ name }) => name)?.name;
  const url = buildCursorCloudAgentUrl(payload.agentId, primary);
  const isFailed = phaseOf(payload.status) === "failed";
  return (
    <div className="grid gap-2">
      {url && (
        <ResultBox caption="Cursor 云 Agent" name={primary} failed={isFailed}>
          <CardLink href={url}>在 Cursor 中继续</CardLink>
          {isFailed && (
            <p className="basis-full text-muted-foreground text-xs">
              可在 Cursor 云 Agent
              中继续对话、查看失败上下文或细化修改。若列表中看不到，请使用直达链接，或在{" "}
              {CURSOR_AGENTS_URL.replace("https://", "")} 开启 Source=SDK/API 过滤。
            </p>
          )}
        </ResultBox>
      )}
      {branches
        .filter(({ prUrl }) => prUrl)
        .map(({ name, prUrl, repoUrl }) => (
          <ResultBox
            key={prUrl}
            caption={repoUrl ? `Pull Request · ${repoUrl}` : "Pull Request"}
            name={name}
          >
            <CardLink href={prUrl}>打开 PR</CardLink>
          </ResultBox>
        ))}
    </div>
  );
}
