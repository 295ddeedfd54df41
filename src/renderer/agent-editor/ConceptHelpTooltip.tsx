import { CircleQuestionMark } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "@/renderer/kit/Button";
import { Popover, PopoverContent, PopoverTrigger } from "@/renderer/kit/Popover";

interface ConceptHelpTooltipProps {
  "aria-label": string;
  children: ReactNode;
}

/** A question mark that explains a term while it is pointed at; a press keeps the text open. */
export function ConceptHelpTooltip({ children, ...props }: ConceptHelpTooltipProps) {
  return (
    <Popover>
      <PopoverTrigger
        openOnHover
        delay={200}
        closeDelay={200}
        render={<Button variant="ghost" size="icon-xs" className="rounded-full" {...props} />}
      >
        <CircleQuestionMark aria-hidden />
      </PopoverTrigger>
      <PopoverContent side="top" align="start" className="grid gap-2 text-xs/5">
        {children}
      </PopoverContent>
    </Popover>
  );
}
