import { cn } from "./classes";
import { toasts } from "./toast";

/**
 * Draws the toasts of every screen; stands once, at the root, also without any: screen readers
 * only tell what comes into a region that is there. It lets the pointer through.
 */
export function ToastRegion() {
  const shown = toasts.use();
  return (
    <div
      role="status"
      // An open dialog silences the rest of the page, but not what names this itself.
      aria-live="polite"
      className="pointer-events-none -translate-x-1/2 fixed top-12 left-1/2 z-(--z-toast) flex w-max max-w-[min(24rem,calc(100vw-2rem))] flex-col items-center gap-2"
    >
      {shown.map(({ id, type, message }) => (
        <p
          key={id}
          data-type={type.toLowerCase()}
          className={cn(
            "starting:-translate-y-2 rounded-lg border border-transparent bg-popover px-3 py-2 text-popover-foreground text-ui shadow-popover transition-[opacity,translate] duration-(--motion-dialog) ease-out wrap-anywhere starting:opacity-0",
            (type === "ERROR" || type === "WARNING") && "border-destructive/40",
          )}
        >
          {message}
        </p>
      ))}
    </div>
  );
}
