import { Plug, Sparkles, Terminal, UserRound } from "lucide-react";
import { cn } from "@/renderer/kit/classes";
import { Emblem } from "@/renderer/kit/images/Emblem";
import { pictureOfItem } from "./itemPictures";
import type { PluginShelfItem } from "./shelfItems";

const icons = { skill: Sparkles, connection: Plug, local: Terminal, expert: UserRound };

interface ItemLeadProps {
  item: PluginShelfItem;
  size?: "default" | "large";
}

/** The picture of an item, or the icon of its kind. */
export function ItemLead({ item, size = "default" }: ItemLeadProps) {
  const Icon = icons[item.kind];
  const isLarge = size === "large";
  return (
    <span
      aria-hidden
      className={cn(
        "grid shrink-0 place-items-center overflow-hidden border bg-surface-secondary text-muted-foreground",
        isLarge ? "size-16 rounded-xl" : "size-10 rounded-lg",
      )}
    >
      <Emblem
        src={pictureOfItem(item)}
        className={cn("size-full", item.kind === "connection" ? "object-cover" : "object-contain")}
      >
        <Icon className={isLarge ? "size-7" : "size-4"} />
      </Emblem>
    </span>
  );
}
