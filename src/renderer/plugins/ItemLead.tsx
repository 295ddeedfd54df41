import { Plug, Sparkles, Terminal, UserRound } from "lucide-react";
import { useState } from "react";
import { cn } from "@/renderer/kit/classes";
import { pictureOfItem } from "./itemPictures";
import type { PluginShelfItem } from "./shelfItems";

const icons = { skill: Sparkles, connection: Plug, local: Terminal, expert: UserRound };

interface ItemLeadProps {
  item: PluginShelfItem;
  size?: "default" | "large";
}

/** The picture of an item, or the icon of its kind. */
export function ItemLead({ item, size = "default" }: ItemLeadProps) {
  const [broken, setBroken] = useState<string>();
  const picture = pictureOfItem(item);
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
      {picture && picture !== broken ? (
        <img
          src={picture}
          alt=""
          referrerPolicy="no-referrer"
          className={cn(
            "size-full",
            item.kind === "connection" ? "object-cover" : "object-contain",
          )}
          onError={() => setBroken(picture)}
        />
      ) : (
        <Icon className={isLarge ? "size-7" : "size-4"} />
      )}
    </span>
  );
}
