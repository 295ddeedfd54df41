import { CalendarDays, ChevronDown, FileText, FolderKanban, ListTree } from "lucide-react";
import { useState } from "react";
import { resolveDesktopExternalHref } from "@/renderer/client/links/externalHref";
import { WebLink } from "@/renderer/client/links/WebLink";
import { recordsOf, type ServiceRecord, trimmedText } from "@/renderer/client/serviceRecords";
import { Badge } from "@/renderer/kit/Badge";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { CardFrame } from "./CardFrame";
import { CopyCardTextButton } from "./CardLinks";
import type { CardProps } from "./cardTypes";

const COLLAPSED_COUNT = 3;
const MOST_SHOWN = 8;

const kinds = {
  events: { icon: CalendarDays, unit: "个事件" },
  projects: { icon: FolderKanban, unit: "个项目" },
  documents: { icon: FileText, unit: "篇文档" },
  mixed: { icon: ListTree, unit: "条结果" },
};

const isKind = (kind: unknown): kind is keyof typeof kinds => Object.hasOwn(kinds, String(kind));

function readItem({ label, href, badge, sublabel }: ServiceRecord) {
  return {
    label: trimmedText(label),
    href: trimmedText(href),
    badge: trimmedText(badge),
    sublabel: trimmedText(sublabel),
  };
}

type Item = ReturnType<typeof readItem>;

function copyLine({ label, href, badge }: Item) {
  return `${badge && `[${badge}] `}${label} - ${resolveDesktopExternalHref(href)}`;
}

function Row({ label, href, badge, sublabel }: Item) {
  return (
    <WebLink href={href} className="block px-3 py-2 -outline-offset-3 hover:bg-foreground/4">
      <span className="flex items-center gap-2">
        <b className="truncate">{label}</b>
        {badge && <Badge>{badge}</Badge>}
      </span>
      {sublabel && <span className="block truncate text-muted-foreground text-xs">{sublabel}</span>}
    </WebLink>
  );
}

/** Events, projects or documents that an agent has found. */
export function AgentResourceListCard({ payload }: CardProps<"resource-list">) {
  const [expanded, setExpanded] = useState(false);
  const items = recordsOf(payload.items).map(readItem);
  if (items.length === 0) {
    return (
      <p className="text-center text-muted-foreground">
        {trimmedText(payload.emptyMessage) || "没有找到相关结果。"}
      </p>
    );
  }

  const { icon, unit } = kinds[isKind(payload.kind) ? payload.kind : "mixed"];
  const visible = items.slice(0, expanded ? MOST_SHOWN : COLLAPSED_COUNT);
  const hidden = items.length - visible.length;
  return (
    <CardFrame
      icon={icon}
      iconClass="text-muted-foreground"
      title={trimmedText(payload.title) || `找到 ${items.length} ${unit}`}
    >
      <ul className="divide-y">
        {visible.map((item, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes its order
          <li key={index}>
            <Row {...item} />
          </li>
        ))}
      </ul>
      <footer className="flex flex-wrap items-center gap-2 border-t px-1 py-1 text-muted-foreground text-xs">
        {items.length > COLLAPSED_COUNT && (
          <Button
            variant="ghost"
            size="xs"
            aria-expanded={expanded}
            onClick={() => setExpanded(!expanded)}
          >
            {expanded ? "收起" : `展开全部 ${Math.min(items.length, MOST_SHOWN)} 条`}
            <ChevronDown className={cn("transition-transform", expanded && "rotate-180")} />
          </Button>
        )}
        <span className="ml-auto">{hidden > 0 && `还有 ${hidden} 条未展示`}</span>
        <CopyCardTextButton text={visible.map(copyLine).join("\n")} label="复制列表" />
      </footer>
    </CardFrame>
  );
}
