import { Menu } from "@base-ui/react/menu";
import { cn, popupClasses, popupRowClasses, type Styled } from "./classes";
import { Enclosed } from "./Enclosed";
import { KeyBarrier } from "./keys";
import type { Placement } from "./Popover";

export const DropdownMenu = Menu.Root;
export const DropdownMenuTrigger = Menu.Trigger;

export function DropdownMenuContent({
  side = "bottom",
  sideOffset = 4,
  align = "start",
  alignOffset = 0,
  className,
  children,
  ...props
}: Styled<Menu.Popup.Props> & Placement) {
  return (
    <Menu.Portal>
      <Enclosed>
        <Menu.Positioner
          className="z-(--z-popover) outline-none"
          {...{ side, sideOffset, align, alignOffset }}
        >
          <Menu.Popup
            className={cn(
              popupClasses,
              "max-h-(--available-height) min-w-(--anchor-width) max-w-[min(20rem,calc(100vw-2rem))] overflow-y-auto p-1",
              className,
            )}
            {...props}
          >
            <KeyBarrier />
            {children}
          </Menu.Popup>
        </Menu.Positioner>
      </Enclosed>
    </Menu.Portal>
  );
}

interface DropdownMenuItemProps extends Menu.Item.Props {
  className?: string;
  variant?: "default" | "destructive";
}

export function DropdownMenuItem({
  variant = "default",
  className,
  ...props
}: DropdownMenuItemProps) {
  return (
    <Menu.Item
      className={cn(
        popupRowClasses,
        variant === "destructive" &&
          "text-destructive data-highlighted:bg-destructive/10 data-highlighted:text-destructive [&_svg]:text-destructive",
        className,
      )}
      {...props}
    />
  );
}
