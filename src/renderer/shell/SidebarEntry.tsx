import { cn } from "@/renderer/kit/classes";
import { NavIcon, type NavIconKey } from "./NavIcon";

/** A line of the sidebar that leads somewhere; in the collapsed sidebar it is an icon alone. */
export function sidebarEntryClasses(expanded: boolean) {
  return cn(
    "flex h-7.5 w-full items-center gap-2 rounded-md px-2 text-left text-soft-foreground hover:bg-foreground/4 [&>svg]:text-muted-foreground",
    "aria-[current=page]:bg-foreground/7.5 aria-[current=page]:font-medium aria-[current=page]:text-foreground aria-[current=page]:[&>svg]:text-foreground",
    !expanded && "justify-center",
  );
}

interface SidebarEntryLabelProps {
  icon: NavIconKey;
  label: string;
  expanded: boolean;
}

export function SidebarEntryLabel({ icon, label, expanded }: SidebarEntryLabelProps) {
  return (
    <>
      <NavIcon icon={icon} />
      <span className={expanded ? "truncate" : "sr-only"}>{label}</span>
    </>
  );
}
