import { type ReactNode, useState } from "react";
import { TabPanel } from "@/renderer/kit/Tabs";

interface LastingTabPanelProps {
  value: string;
  className?: string;
  children: ReactNode;
}

/** What a tab opens: drawn with its first visit, and kept from then on with all that was typed. */
export function LastingTabPanel({ children, ...props }: LastingTabPanelProps) {
  return (
    <TabPanel
      keepMounted
      render={(panel, { hidden }) => (
        <div {...panel}>
          <Visited now={!hidden}>{children}</Visited>
        </div>
      )}
      {...props}
    />
  );
}

function Visited({ now, children }: { now: boolean; children: ReactNode }) {
  const [before, setBefore] = useState(now);
  if (now && !before) setBefore(true);
  return (now || before) && children;
}
