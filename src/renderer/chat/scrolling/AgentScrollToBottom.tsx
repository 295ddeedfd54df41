import { ArrowDown } from "lucide-react";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { passFocusOn } from "@/renderer/kit/lostFocus";

interface AgentScrollToBottomProps {
  visible: boolean;
  onPress(): void;
}

/**
 * Floats over the end of a conversation that the user has scrolled away from. It stands inside what
 * scrolls, so that the wheel works over it, too.
 */
export function AgentScrollToBottom({ visible, onPress }: AgentScrollToBottomProps) {
  return (
    <div
      className={cn(
        "sticky bottom-3 z-1 flex h-0 items-end justify-center transition-[opacity,visibility] duration-(--motion-dialog)",
        !visible && "invisible opacity-0",
      )}
    >
      <IconButton
        label="回到底部"
        variant="outline"
        className="rounded-full shadow-card"
        onClick={({ currentTarget }) => {
          onPress();
          passFocusOn(currentTarget.parentElement);
        }}
      >
        <ArrowDown aria-hidden />
      </IconButton>
    </div>
  );
}
