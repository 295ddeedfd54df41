import { type ReactNode, useState } from "react";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { Popover, PopoverTrigger } from "@/renderer/kit/Popover";
import { ComposerPopover } from "./ComposerPopover";

interface ToolbarAnchorProps {
  /** Narrow panes do without it where a detail says enough. */
  label: string;
  detail?: string;
  badge?: string;
  badgeMuted?: boolean;
  disabled: boolean;
  popoverTitle: string;
  children(close: () => void): ReactNode;
}

/** A button of the toolbar that opens a panel above itself. */
export function ToolbarAnchor(props: ToolbarAnchorProps) {
  const { label, detail, badge, badgeMuted = false, disabled, popoverTitle, children } = props;
  const [open, setOpen] = useState(false);
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        disabled={disabled}
        title={detail}
        render={
          <Button variant="ghost" size="xs" className="min-w-0 shrink gap-1.5 font-normal sm:h-7" />
        }
      >
        <span
          className={cn(
            "shrink-0",
            detail && "@max-[510px]:sr-only in-[:lang(en)]:@max-[550px]:sr-only",
          )}
        >
          {label}
        </span>
        {detail && <b className="truncate font-medium text-foreground leading-normal">{detail}</b>}
        {badge && (
          <span className={cn("tabular-nums", !badgeMuted && "text-soft-foreground")}>{badge}</span>
        )}
      </PopoverTrigger>
      <ComposerPopover title={popoverTitle}>{children(() => setOpen(false))}</ComposerPopover>
    </Popover>
  );
}
