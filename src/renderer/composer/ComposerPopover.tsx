import { X } from "lucide-react";
import type { ReactNode } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { PopoverClose, PopoverContent, PopoverTitle } from "@/renderer/kit/Popover";

interface ComposerPopoverProps {
  title: string;
  showHeader?: boolean;
  children: ReactNode;
}

/** What opens above a control of the composer. */
export function ComposerPopover({ title, showHeader = true, children }: ComposerPopoverProps) {
  const { close } = getDesktopShellMessages(useLocale().locale);
  return (
    <PopoverContent
      side="top"
      align="start"
      className={cn("p-1", showHeader ? "max-h-[min(18rem,50vh)] w-72" : "w-50")}
    >
      <div className={showHeader ? "flex h-8 items-center justify-between pl-2" : "sr-only"}>
        <PopoverTitle className="font-semibold">{title}</PopoverTitle>
        {showHeader && (
          <PopoverClose render={<Button variant="ghost" size="icon-xs" aria-label={close} />}>
            <X aria-hidden />
          </PopoverClose>
        )}
      </div>
      {children}
    </PopoverContent>
  );
}
