import { Menu } from "@base-ui/react/menu";
import { Check } from "lucide-react";
import { cn, popupRowClasses, type Styled } from "./classes";

/** Holds rows of which one is chosen; choosing another leaves the menu open. */
export const DropdownMenuRadioGroup = Menu.RadioGroup;

export function DropdownMenuRadioItem({
  className,
  children,
  ...props
}: Styled<Menu.RadioItem.Props>) {
  return (
    <Menu.RadioItem className={cn(popupRowClasses, className)} {...props}>
      {children}
      <Menu.RadioItemIndicator className="ml-auto">
        <Check aria-hidden />
      </Menu.RadioItemIndicator>
    </Menu.RadioItem>
  );
}

export function DropdownMenuSeparator() {
  return <Menu.Separator className="mx-2 my-1 h-px bg-border" />;
}
