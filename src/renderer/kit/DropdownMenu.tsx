import { Menu } from "@base-ui/react/menu";
import { isValidElement, type ReactNode } from "react";
import { cn, popupClasses, popupRowClasses, type Styled } from "./classes";
import { Enclosed } from "./Enclosed";
import { KeyBarrier } from "./keys";

export const DropdownMenu = Menu.Root;

/** With `asChild` the element inside becomes the part itself, so that no second one is drawn. */
function part<Render>(asChild: boolean, render: Render, children: ReactNode) {
  return {
    render: render ?? (asChild && isValidElement(children) ? children : undefined),
    children: asChild ? undefined : children,
  };
}

export function DropdownMenuTrigger({
  asChild = false,
  render,
  children,
  ...props
}: Menu.Trigger.Props & { asChild?: boolean }) {
  return <Menu.Trigger {...props} {...part(asChild, render, children)} />;
}

type Placement = Pick<Menu.Positioner.Props, "side" | "sideOffset" | "align" | "alignOffset">;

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
  /** Lines the row up with rows that begin with an icon. */
  inset?: boolean;
  asChild?: boolean;
}

export function DropdownMenuItem({
  variant = "default",
  inset = false,
  asChild = false,
  render,
  children,
  className,
  ...props
}: DropdownMenuItemProps) {
  return (
    <Menu.Item
      className={cn(
        popupRowClasses,
        variant === "destructive" &&
          "text-destructive data-highlighted:bg-destructive/10 data-highlighted:text-destructive [&_svg]:text-destructive",
        inset && "pl-8",
        className,
      )}
      {...props}
      {...part(asChild, render, children)}
    />
  );
}
