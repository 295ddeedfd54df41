import { Tooltip as BaseTooltip } from "@base-ui/react/tooltip";
import type { ReactElement } from "react";

interface Tip {
  text: string;
  side: BaseTooltip.Positioner.Props["side"];
}

// One bubble serves every trigger, so that a control carries no popup of its own.
const bubble = BaseTooltip.createHandle<Tip>();

interface TooltipProps extends Pick<BaseTooltip.Positioner.Props, "side"> {
  text: string | undefined;
  /** The control that the text explains. Without a text it stands alone. */
  children: ReactElement;
}

export function Tooltip({ text, side = "top", children }: TooltipProps) {
  if (!text) return children;
  return <BaseTooltip.Trigger handle={bubble} payload={{ text, side }} render={children} />;
}

/** Draws the text of the control under the pointer; stands once, at the interface's root. */
export function TooltipBubble() {
  return (
    <BaseTooltip.Root handle={bubble} disableHoverablePopup>
      {({ payload }) => (
        <BaseTooltip.Portal>
          <BaseTooltip.Positioner side={payload?.side} sideOffset={6} className="z-(--z-popover)">
            <BaseTooltip.Popup className="max-w-64 origin-(--transform-origin) text-pretty rounded-md bg-foreground px-2 py-1 text-background text-xs transition-opacity duration-(--motion-popup) data-ending-style:opacity-0 data-starting-style:opacity-0 data-instant:transition-none">
              {payload?.text}
            </BaseTooltip.Popup>
          </BaseTooltip.Positioner>
        </BaseTooltip.Portal>
      )}
    </BaseTooltip.Root>
  );
}
