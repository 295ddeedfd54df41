import { X } from "lucide-react";
import { useEffect } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { cn } from "./classes";
import { IconButton } from "./IconButton";
import { say } from "./spoken";
import { removeToast, type Toast, toasts } from "./toast";

function ShownToast({ id, type, message, duration }: Toast) {
  const { locale } = useLocale();
  useEffect(() => say(message), [message]);
  return (
    <div
      data-type={type.toLowerCase()}
      className={cn(
        "starting:-translate-y-2 flex items-start gap-2 rounded-lg border border-transparent bg-popover px-3 py-2 text-popover-foreground text-ui shadow-popover transition-[opacity,translate] duration-(--motion-dialog) ease-out wrap-anywhere starting:opacity-0",
        (type === "ERROR" || type === "WARNING") && "border-destructive/40",
      )}
    >
      {message}
      {duration === 0 && (
        <IconButton
          label={getDesktopShellMessages(locale).close}
          className="pointer-events-auto -my-1 -mr-2"
          onClick={() => removeToast(id)}
        >
          <X aria-hidden />
        </IconButton>
      )}
    </div>
  );
}

/**
 * Draws the toasts of every screen; stands once, at the root. It lets the pointer through, but for the
 * crosses of those that stay.
 */
export function ToastRegion() {
  return (
    <div
      role="status"
      // They are said, also while an open dialog silences the rest of the page.
      aria-live="off"
      className="pointer-events-none -translate-x-1/2 fixed top-12 left-1/2 z-(--z-toast) flex w-max max-w-[min(24rem,calc(100vw-2rem))] flex-col items-center gap-2"
    >
      {toasts.use().map((toast) => (
        <ShownToast key={toast.id} {...toast} />
      ))}
    </div>
  );
}
