import { Dialog as BaseDialog } from "@base-ui/react/dialog";
import { X } from "lucide-react";
import type { ComponentProps } from "react";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Button } from "./Button";
import { cn, type Styled } from "./classes";
import { Enclosed } from "./Enclosed";
import { KeyBarrier } from "./keys";
import { givesFocusBack } from "./lostFocus";

export const Dialog = BaseDialog.Root;
export const DialogClose = BaseDialog.Close;

const fade =
  "transition-[opacity,scale] duration-(--motion-dialog) ease-out data-ending-style:opacity-0 starting:opacity-0";

interface DialogContentProps extends BaseDialog.Popup.Props {
  className?: string;
  showCloseButton?: boolean;
}

export function DialogContent({
  className,
  children,
  showCloseButton = true,
  ...props
}: DialogContentProps) {
  return (
    <BaseDialog.Portal>
      <Enclosed>
        <BaseDialog.Backdrop
          className={cn("fixed inset-0 z-(--z-modal) bg-scrim backdrop-blur-[2px]", fade)}
        />
        <BaseDialog.Popup
          finalFocus={givesFocusBack}
          className={cn(
            "fixed inset-0 z-(--z-modal) m-auto grid h-fit max-h-[calc(100%-2rem)] w-[calc(100%-2rem)] max-w-md grid-cols-1 gap-4 overflow-y-auto rounded-xl bg-popover p-5 text-popover-foreground shadow-dialog outline-none",
            "[&>form]:grid [&>form]:grid-cols-1 [&>form]:gap-4",
            "data-ending-style:scale-95 starting:scale-95",
            fade,
            showCloseButton && "[&_[data-slot=dialog-header]]:pr-8",
            className,
          )}
          {...props}
        >
          <KeyBarrier />
          {children}
          {showCloseButton && (
            <BaseDialog.Close
              data-slot="dialog-close"
              render={<Button variant="ghost" size="icon-sm" className="absolute top-3 right-3" />}
            >
              <X />
              <span className="sr-only">{getDesktopShellMessages(readStoredLocale()).close}</span>
            </BaseDialog.Close>
          )}
        </BaseDialog.Popup>
      </Enclosed>
    </BaseDialog.Portal>
  );
}

export function DialogHeader({ className, ...props }: ComponentProps<"div">) {
  return <div data-slot="dialog-header" className={cn("grid gap-2", className)} {...props} />;
}

export function DialogFooter({ className, ...props }: ComponentProps<"div">) {
  return (
    <div
      data-slot="dialog-footer"
      className={cn(
        "-mx-5 -mb-5 flex flex-col-reverse gap-2 rounded-b-xl border-t bg-surface px-5 py-3 sm:flex-row sm:justify-end",
        className,
      )}
      {...props}
    />
  );
}

export function DialogTitle({ className, ...props }: Styled<BaseDialog.Title.Props>) {
  return (
    <BaseDialog.Title
      className={cn("font-heading font-semibold text-base/none", className)}
      {...props}
    />
  );
}

export function DialogDescription({ className, ...props }: Styled<BaseDialog.Description.Props>) {
  return (
    <BaseDialog.Description
      className={cn(
        "text-muted-foreground text-sm [&_a]:underline [&_a]:underline-offset-3 [&_a]:hover:text-foreground",
        className,
      )}
      {...props}
    />
  );
}
