import { Select as BaseSelect } from "@base-ui/react/select";
import { Check, ChevronDown, ChevronUp } from "lucide-react";
import { Children, isValidElement, type ReactNode } from "react";
import { cn, fieldClasses, popupClasses, popupRowClasses, type Styled } from "./classes";
import { Enclosed } from "./Enclosed";
import { KeyBarrier } from "./keys";
import type { Placement } from "./Popover";

export const SelectValue = BaseSelect.Value;

/**
 * The trigger shows the chosen item's label. Labels are read off the items inside; items that a
 * component of its own draws are not seen, so such a select passes `items`, a map of its labels.
 */
export function Select<Value, Multiple extends boolean | undefined = false>({
  items,
  children,
  ...props
}: BaseSelect.Root.Props<Value, Multiple>) {
  return (
    <BaseSelect.Root items={items ?? itemLabels(children)} {...props}>
      {children}
    </BaseSelect.Root>
  );
}

function itemLabels(children: ReactNode, labels: Record<string, ReactNode> = {}) {
  Children.forEach(children, (child) => {
    if (!isValidElement<{ value?: unknown; children?: ReactNode }>(child)) return;
    const { value, children: inside } = child.props;
    if (child.type !== SelectItem) itemLabels(inside, labels);
    else if (value !== undefined && typeof value !== "object") labels[String(value)] = inside;
  });
  return labels;
}

interface SelectTriggerProps extends BaseSelect.Trigger.Props {
  size?: "default" | "sm";
  className?: string;
}

export function SelectTrigger({
  size = "default",
  className,
  children,
  ...props
}: SelectTriggerProps) {
  return (
    <BaseSelect.Trigger
      className={cn(
        "flex h-11 w-fit select-none items-center justify-between gap-2 whitespace-nowrap bg-transparent pr-2.5 pl-3 data-placeholder:text-muted-foreground [&>span:first-child]:truncate",
        size === "sm" ? "rounded-md sm:h-8" : "rounded-lg sm:h-9",
        fieldClasses,
        className,
      )}
      {...props}
    >
      {children}
      <ChevronDown className="text-muted-foreground" />
    </BaseSelect.Trigger>
  );
}

interface SelectContentProps extends Styled<BaseSelect.Popup.Props>, Placement {
  /** Opens over the trigger, with the chosen item in its place. */
  alignItemWithTrigger?: boolean;
}

export function SelectContent({
  side = "bottom",
  sideOffset = 4,
  align = "center",
  alignOffset = 0,
  alignItemWithTrigger = true,
  className,
  children,
  ...props
}: SelectContentProps) {
  return (
    <BaseSelect.Portal>
      <Enclosed>
        <BaseSelect.Positioner
          className="z-(--z-popover) outline-none"
          {...{ side, sideOffset, align, alignOffset, alignItemWithTrigger }}
        >
          <BaseSelect.Popup
            className={cn(
              popupClasses,
              "relative max-h-(--available-height) min-w-[max(var(--anchor-width),9rem)] max-w-(--available-width) overflow-y-auto p-1",
              // Over the trigger (side "none") it stands at once.
              "data-[side=none]:transition-none",
              className,
            )}
            render={(popup, { open }) => (
              <div {...popup}>
                {/* A closed list stays in the page, out of sight. */}
                {open && <KeyBarrier />}
                {popup.children}
              </div>
            )}
            {...props}
          >
            <SelectScrollUpButton />
            <BaseSelect.List>{children}</BaseSelect.List>
            <SelectScrollDownButton />
          </BaseSelect.Popup>
        </BaseSelect.Positioner>
      </Enclosed>
    </BaseSelect.Portal>
  );
}

export function SelectItem({ className, children, ...props }: Styled<BaseSelect.Item.Props>) {
  return (
    <BaseSelect.Item className={cn(popupRowClasses, "pr-8 text-sm", className)} {...props}>
      <BaseSelect.ItemText className="flex items-center gap-2 whitespace-nowrap">
        {children}
      </BaseSelect.ItemText>
      <BaseSelect.ItemIndicator className="absolute right-3">
        <Check />
      </BaseSelect.ItemIndicator>
    </BaseSelect.Item>
  );
}

const scrollButtonClasses =
  "sticky z-1 flex w-full items-center justify-center bg-popover py-1 text-muted-foreground";

export function SelectScrollUpButton({
  className,
  ...props
}: Styled<BaseSelect.ScrollUpArrow.Props>) {
  return (
    <BaseSelect.ScrollUpArrow className={cn(scrollButtonClasses, "top-0", className)} {...props}>
      <ChevronUp />
    </BaseSelect.ScrollUpArrow>
  );
}

export function SelectScrollDownButton({
  className,
  ...props
}: Styled<BaseSelect.ScrollDownArrow.Props>) {
  return (
    <BaseSelect.ScrollDownArrow
      className={cn(scrollButtonClasses, "bottom-0", className)}
      {...props}
    >
      <ChevronDown />
    </BaseSelect.ScrollDownArrow>
  );
}
