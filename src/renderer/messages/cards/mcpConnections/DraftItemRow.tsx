import { Badge } from "@/renderer/kit/Badge";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { cn } from "@/renderer/kit/classes";
import { CardField, codeClasses } from "../CardFrame";
import type { CardPayloads } from "../cardPayloads";

type Item = CardPayloads["mcp-connection-draft"]["items"][number];

const actions: Record<Item["action"], string> = { CREATE: "新建", UPDATE: "更新", BIND: "绑定" };

const SHOWN_TOOLS = 8;

function Probe({ ok, toolCount, toolNames, truncated, message }: NonNullable<Item["probe"]>) {
  const result = ok ? `探测成功 · ${toolCount} 个工具` : "探测失败";
  const tools = toolNames.slice(0, SHOWN_TOOLS).join(" · ");
  return (
    <div>
      <p className={ok ? "text-success" : "text-warning"}>
        {message ? `${result}：${message}` : result}
      </p>
      {tools && <p className="text-muted-foreground">{truncated ? `${tools} …` : tools}</p>}
      {!tools && ok && <p className="text-muted-foreground">未发现可用工具</p>}
    </div>
  );
}

interface ChangeProps {
  caption: string;
  from: string;
  to: string;
}

function Change({ caption, from, to }: ChangeProps) {
  return (
    <div>
      <p className="text-muted-foreground">{caption}</p>
      <p className="flex gap-[1ch] font-mono text-muted-foreground">
        <span aria-hidden className="select-none">
          -
        </span>
        <del>{from}</del>
      </p>
      <p className="flex gap-[1ch] font-mono text-success">
        <span aria-hidden className="select-none">
          +
        </span>
        <ins className="no-underline">{to}</ins>
      </p>
    </div>
  );
}

interface DraftItemProps {
  item: Item;
  /** Undefined when it is not known whether it was chosen. */
  selected?: boolean;
  disabled: boolean;
  onSelect(selected: boolean): void;
}

/** A connection that an agent proposes to make, change or bind. */
export function DraftItemRow({ item, selected, disabled, onSelect }: DraftItemProps) {
  const { action, label, baseUrl, bearerMasked, probe, diff } = item;
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox stands in it
    <label
      className={cn(
        "flex gap-2.5 rounded-lg border p-2.5 @max-[240px]:flex-col @max-[240px]:gap-1",
        selected && "bg-foreground/3",
        disabled && "opacity-70",
      )}
    >
      {selected !== undefined && (
        <Checkbox
          aria-label={label}
          checked={selected}
          disabled={disabled}
          onCheckedChange={onSelect}
          className="mt-0.5"
        />
      )}
      <div className="wrap-anywhere grid min-w-0 flex-1 gap-1 text-xs">
        <p className="flex flex-wrap items-center gap-2 text-ui">
          <b>{label}</b>
          <Badge>{actions[action]}</Badge>
        </p>
        <p className="font-mono text-muted-foreground">{baseUrl}</p>
        {bearerMasked && (
          <CardField label="Bearer">
            <code className={codeClasses}>{bearerMasked}</code>
          </CardField>
        )}
        {probe && <Probe {...probe} />}
        {selected && probe?.ok === false && (
          <p className="text-warning">探测未通过，强制启用可能导致连接不可用。</p>
        )}
        {action === "UPDATE" && diff?.baseUrl && <Change caption="端点 URL" {...diff.baseUrl} />}
        {action === "UPDATE" && diff?.bearerMasked && (
          <Change caption="Bearer" {...diff.bearerMasked} />
        )}
      </div>
    </label>
  );
}
