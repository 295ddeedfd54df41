import { Popover as BasePopover } from "@base-ui/react/popover";
import { cn, popupClasses, type Styled } from "./classes";
import { Enclosed } from "./Enclosed";
import { KeyBarrier } from "./keys";

export const Popover = BasePopover.Root;
export const PopoverTrigger = BasePopover.Trigger;
export const PopoverTitle = BasePopover.Title;
export const PopoverClose = BasePopover.Close;

export function PopoverContent({ className, children, ...props }: Styled<BasePopover.Popup.Props>) {
  return (
    <BasePopover.Portal>
      <Enclosed>
        <BasePopover.Positioner side="top" sideOffset={6} align="start" className="z-(--z-popover)">
          <BasePopover.Popup
            className={cn(
              popupClasses,
              "max-h-[min(70vh,28rem)] max-w-[min(22rem,calc(100vw-2rem))] overflow-y-auto p-3",
              className,
            )}
            {...props}
          >
            <KeyBarrier />
            {children}
          </BasePopover.Popup>
        </BasePopover.Positioner>
      </Enclosed>
    </BasePopover.Portal>
  );
}
