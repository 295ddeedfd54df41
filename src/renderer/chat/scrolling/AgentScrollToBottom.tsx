import { ArrowDown } from "lucide-react";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";

interface AgentScrollToBottomProps {
  visible: boolean;
  onPress(): void;
}

/** Floats over the end of a conversation that the user has scrolled away from. */
export function AgentScrollToBottom({ visible, onPress }: AgentScrollToBottomProps) {
  return (
    <div
      className={cn(
        "absolute inset-x-0 bottom-3 z-1 mx-auto w-fit transition-[opacity,visibility] duration-200 motion-reduce:transition-none",
        !visible && "invisible opacity-0",
      )}
    >
      <IconButton
        label="回到底部"
        variant="outline"
        className="rounded-full shadow-card"
        onClick={onPress}
      >
        <ArrowDown aria-hidden />
      </IconButton>
    </div>
  );
}
