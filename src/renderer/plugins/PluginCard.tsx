import { Trash2 } from "lucide-react";
import { Link } from "react-router";
import { buildPluginDetailPath } from "@/renderer/client/links/inAppPaths";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { ItemLead } from "./ItemLead";
import { PrimaryButton } from "./PrimaryButton";
import type { PluginShelfAction } from "./shelfActions";
import { humanPluginSlug, type PluginShelfItem } from "./shelfItems";

interface PluginCardProps {
  item: PluginShelfItem;
  busy: boolean;
  onAction(action: PluginShelfAction): void;
  onRemove(item: PluginShelfItem): void;
}

/** A tile that leads to the item's page, with the item's next step beside its name. */
export function PluginCard({ item, busy, onAction, onRemove }: PluginCardProps) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const { kind, installed, slug, title, description, connectionId, isBuiltin } = item;
  const subtitle = humanPluginSlug(slug) ?? (kind === "expert" ? text.pluginsExpertSubtitle : null);
  const isRemovable = installed && !isBuiltin && (kind === "skill" || connectionId);
  const path = buildPluginDetailPath(item);
  return (
    <li
      data-place={path}
      className={cn(
        "relative flex h-20 items-center gap-3 rounded-xl border px-3 transition-colors hover:border-border-strong hover:bg-surface",
        busy && "opacity-55",
      )}
    >
      <ItemLead item={item} />
      <div className="min-w-0 flex-1">
        <h3 className="truncate text-sm">
          <Link
            to={path}
            title={description ? `${title}\n${description}` : title}
            aria-disabled={busy}
            // The whole tile is the link; its buttons lie on top.
            className="rounded-sm after:absolute after:inset-0 after:rounded-xl aria-disabled:pointer-events-none"
            onClick={(event) => busy && event.preventDefault()}
            onKeyDown={(event) => {
              if (event.key !== " " || event.repeat) return;
              event.preventDefault();
              event.currentTarget.click();
            }}
          >
            {title}
          </Link>
        </h3>
        <p className="truncate text-muted-foreground text-xs/5">
          {description || subtitle || "暂无说明"}
        </p>
      </div>
      <div className="relative grid justify-items-end gap-1">
        <PrimaryButton item={item} busy={busy} onAction={onAction} variant="outline" size="xs" />
        {isRemovable && (
          <Button variant="ghost" size="xs" busy={busy} onClick={() => onRemove(item)}>
            <Trash2 />
            {text.pluginsUninstall}
          </Button>
        )}
      </div>
    </li>
  );
}
