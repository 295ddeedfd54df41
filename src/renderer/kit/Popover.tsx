import { Popover as BasePopover } from "@base-ui/react/popover";
import { cn, popupClasses, type Styled } from "./classes";
import { Enclosed } from "./Enclosed";
import { KeyBarrier } from "./keys";

export const Popover = BasePopover.Root;
export const PopoverTrigger = BasePopover.Trigger;
export const PopoverTitle = BasePopover.Title;
export const PopoverClose = BasePopover.Close;

/** Where something floats beside what it belongs to. */
export type Placement = Pick<
  BasePopover.Positioner.Props,
  "side" | "sideOffset" | "align" | "alignOffset"
>;

export function PopoverContent({
  side = "bottom",
  sideOffset = 6,
  align = "end",
  alignOffset = 0,
  className,
  children,
  ...props
}: Styled<BasePopover.Popup.Props> & Placement) {
  return (
    <BasePopover.Portal>
      <Enclosed>
        <BasePopover.Positioner
          className="z-(--z-popover)"
          {...{ side, sideOffset, align, alignOffset }}
        >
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
