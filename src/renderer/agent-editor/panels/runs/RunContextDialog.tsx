import { ArrowUpRight } from "lucide-react";
import { type AgentRunMessage, getRuntimeAgentRunDetail } from "@/renderer/client/agents/agentRuns";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { buildChatPath } from "@/renderer/client/links/inAppPaths";
import { WebLink } from "@/renderer/client/links/WebLink";
import { useLoaded } from "@/renderer/client/loading";
import { Button, buttonVariants } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/renderer/kit/Dialog";
import { shortenId } from "./runTexts";

interface RunContextDialogProps {
  agentId: string;
  runId: string;
  open: boolean;
  onClose(): void;
}

/** What the model was given for one run. */
export function RunContextDialog({ open, onClose, ...run }: RunContextDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent className="max-h-[min(90%,48rem)] max-w-2xl">
        <DialogHeader>
          <DialogTitle>当次模型上下文</DialogTitle>
          <DialogDescription>
            以下为该次执行实际送入模型的 system 与
            messages；时间线中的多条记录来自历次执行的归档，不等于单次请求的全部历史。
          </DialogDescription>
        </DialogHeader>
        <RunContext {...run} />
      </DialogContent>
    </Dialog>
  );
}

function RunContext({ agentId, runId }: Pick<RunContextDialogProps, "agentId" | "runId">) {
  const detail = useLoaded(runId, () => getRuntimeAgentRunDetail(agentId, runId));
  const { run, modelContext, timelineMessages = [] } = detail.value ?? {};
  const { kind, note, system, userInput, messages = [] } = modelContext ?? {};
  return (
    <>
      <LoadedContent of={detail}>
        <div className="grid grid-cols-1 gap-4">
          <dl className="grid gap-1 rounded-lg border px-3 py-2 text-xs/5">
            <Fact label="执行 ID：">{shortenId(run?.id ?? runId)}</Fact>
            {run?.chatSessionId && <Fact label="会话 ID：">{run.chatSessionId}</Fact>}
            {note && <p className="text-muted-foreground">{note}</p>}
          </dl>
          {system !== undefined && system !== null && (
            <Part title="system">
              <Preformatted className="max-h-60">{system}</Preformatted>
            </Part>
          )}
          {kind === "cursor-cloud" && userInput !== undefined && userInput !== null && (
            <Part title="userInput">
              <Preformatted>{userInput}</Preformatted>
            </Part>
          )}
          <Messages title="messages" messages={messages} />
          <Messages title="时间线归档（本次执行）" messages={timelineMessages} />
        </div>
      </LoadedContent>
      <DialogFooter>
        {run?.chatSessionId && (
          <WebLink
            href={buildChatPath(run.chatSessionId)}
            className={cn(buttonVariants({ variant: "outline", size: "sm" }))}
          >
            打开完整时间线
            <ArrowUpRight aria-hidden />
          </WebLink>
        )}
        <DialogClose render={<Button variant="outline" size="sm" />}>关闭</DialogClose>
      </DialogFooter>
    </>
  );
}

function Fact({ label, children }: { label: string; children: string }) {
  return (
    <div className="flex">
      <dt className="shrink-0 text-muted-foreground">{label}</dt>
      <dd className="wrap-anywhere min-w-0 font-mono">{children}</dd>
    </div>
  );
}

function Part({ title, children }: { title: string; children: React.ReactNode }) {
  return (
    <section className="grid grid-cols-1 gap-1">
      <h3 className="text-ui">{title}</h3>
      {children}
    </section>
  );
}

function Preformatted({ className = "", children }: { className?: string; children: string }) {
  return (
    <pre
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
      tabIndex={0}
      className={`wrap-anywhere overflow-y-auto whitespace-pre-wrap rounded-lg bg-surface-secondary px-3 py-2 text-xs/5 ${className}`}
    >
      {children}
    </pre>
  );
}

function Messages({ title, messages }: { title: string; messages: AgentRunMessage[] }) {
  if (messages.length === 0) return null;
  return (
    <Part title={title}>
      <ul className="divide-y rounded-lg border">
        {messages.map(({ role, content }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a message is known by its place
          <li key={index} className="px-3 py-2">
            <b className="font-mono text-muted-foreground text-xs">{role}</b>
            <p className="wrap-anywhere whitespace-pre-wrap text-xs/5">{content}</p>
          </li>
        ))}
      </ul>
    </Part>
  );
}
