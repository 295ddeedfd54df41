import { Switch as BaseSwitch } from "@base-ui/react/switch";
import { cn } from "./classes";

interface SwitchProps extends BaseSwitch.Root.Props {
  size?: "default" | "sm";
  className?: string;
}

export function Switch({ size = "default", className, ...props }: SwitchProps) {
  const small = size === "sm";
  return (
    <BaseSwitch.Root
      data-slot="switch"
      data-size={size}
      className={cn(
        "relative inline-flex shrink-0 items-center rounded-full border border-faint bg-input transition-colors",
        "after:-inset-x-3 after:-inset-y-2 after:absolute",
        "focus-visible:border-ring data-checked:border-transparent data-checked:bg-primary data-disabled:cursor-not-allowed data-disabled:opacity-50",
        "aria-invalid:border-destructive aria-invalid:outline-3 aria-invalid:outline-destructive/20",
        small ? "h-3.5 w-6" : "h-[18.4px] w-8",
        className,
      )}
      {...props}
    >
      <BaseSwitch.Thumb
        data-slot="switch-thumb"
        className={cn(
          "rounded-full bg-thumb shadow-[0_1px_2px_#0000002e] transition-[translate,background-color] data-checked:translate-x-[calc(100%-2px)] data-checked:bg-primary-foreground",
          small ? "size-3" : "size-4",
        )}
      />
    </BaseSwitch.Root>
  );
}
