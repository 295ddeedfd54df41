import { Menu } from "@base-ui/react/menu";
import { Check, type LucideIcon } from "lucide-react";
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

export interface DropdownMenuChoicesProps<Value extends string> {
  value: Value;
  choices: { value: Value; label: string; icon?: LucideIcon }[];
  onChoose(value: Value): void;
}

/** One row for each of a few values. */
export function DropdownMenuChoices<Value extends string>(props: DropdownMenuChoicesProps<Value>) {
  return (
    <DropdownMenuRadioGroup value={props.value} onValueChange={props.onChoose}>
      {props.choices.map(({ value, label, icon: Icon }) => (
        <DropdownMenuRadioItem key={value} value={value}>
          {Icon && <Icon aria-hidden />}
          {label}
        </DropdownMenuRadioItem>
      ))}
    </DropdownMenuRadioGroup>
  );
}

export function DropdownMenuSeparator() {
  return <Menu.Separator className="mx-2 my-1 h-px bg-border" />;
}
