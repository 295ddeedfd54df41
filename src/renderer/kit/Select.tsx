import { Select as BaseSelect } from "@base-ui/react/select";
import { Check, ChevronDown, ChevronUp } from "lucide-react";
import { Children, isValidElement, type ReactNode } from "react";
import { cn, fieldClasses, popupClasses, popupRowClasses, type Styled } from "./classes";
import { Enclosed } from "./Enclosed";
import { KeyBarrier } from "./keys";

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

const scrollButtonClasses =
  "inset-x-0 z-1 flex items-center justify-center bg-popover py-1 text-muted-foreground";

type Placement = Pick<BaseSelect.Positioner.Props, "align" | "alignItemWithTrigger">;

export function SelectContent({
  align,
  alignItemWithTrigger,
  className,
  children,
  ...props
}: Styled<BaseSelect.Popup.Props> & Placement) {
  return (
    <BaseSelect.Portal>
      <Enclosed>
        <BaseSelect.Positioner
          sideOffset={4}
          align={align}
          alignItemWithTrigger={alignItemWithTrigger}
          className="z-(--z-popover) outline-none"
        >
          <BaseSelect.Popup
            className={cn(
              popupClasses,
              "relative flex max-h-(--available-height) min-w-[max(var(--anchor-width),9rem)] max-w-(--available-width) flex-col overflow-hidden",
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
            <BaseSelect.ScrollUpArrow className={cn(scrollButtonClasses, "top-0")}>
              <ChevronUp />
            </BaseSelect.ScrollUpArrow>
            <BaseSelect.List className="relative scroll-py-6 overflow-y-auto p-1">
              {children}
            </BaseSelect.List>
            <BaseSelect.ScrollDownArrow className={cn(scrollButtonClasses, "bottom-0")}>
              <ChevronDown />
            </BaseSelect.ScrollDownArrow>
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
