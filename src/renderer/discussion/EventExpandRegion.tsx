import type { ReactNode } from "react";
import { Collapsible, CollapsibleContent } from "@/renderer/kit/Collapsible";

/** Opens to the height of what it holds, which is there only meanwhile. */
export function EventExpandRegion({ isOpen, children }: { isOpen: boolean; children: ReactNode }) {
  return (
    <Collapsible open={isOpen}>
      <CollapsibleContent className="h-(--collapsible-panel-height) overflow-clip transition-[height,opacity] duration-(--motion-expand) ease-out [overflow-clip-margin:4px] data-ending-style:h-0 data-starting-style:h-0 data-ending-style:opacity-0 data-starting-style:opacity-0">
        {children}
      </CollapsibleContent>
    </Collapsible>
  );
}
