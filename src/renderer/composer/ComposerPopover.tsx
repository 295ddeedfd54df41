import { X } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { PopoverClose, PopoverContent, PopoverTitle } from "@/renderer/kit/Popover";

interface ComposerPopoverProps extends Pick<ComponentProps<typeof PopoverContent>, "finalFocus"> {
  title: string;
  showHeader?: boolean;
  children: ReactNode;
}

/** What opens above a control of the composer. */
export function ComposerPopover({
  title,
  showHeader = true,
  children,
  finalFocus,
}: ComposerPopoverProps) {
  const { close } = getDesktopShellMessages(useLocale().locale);
  return (
    <PopoverContent
      side="top"
      align="start"
      finalFocus={finalFocus}
      className={cn("flex flex-col p-1", showHeader ? "max-h-[min(18rem,50vh)] w-72" : "w-50")}
    >
      <PopoverTitle className={showHeader ? "px-2 py-1.5 font-semibold text-ui" : "sr-only"}>
        {title}
      </PopoverTitle>
      <div className="min-h-0 overflow-y-auto">{children}</div>
      {/* The last one, so that the keyboard begins with what there is to choose. */}
      {showHeader && (
        <PopoverClose
          aria-label={close}
          render={<Button variant="ghost" size="icon-xs" className="absolute top-1.5 right-1.5" />}
        >
          <X aria-hidden />
        </PopoverClose>
      )}
    </PopoverContent>
  );
}
