import { memo, type ReactNode, useContext, useState } from "react";
import { InSight } from "@/renderer/kit/inSight";
import { TabPanel } from "@/renderer/kit/Tabs";

interface LastingTabPanelProps {
  value: string;
  children: ReactNode;
}

/** What a tab opens: drawn with its first visit, and kept from then on with all that was typed. */
export function LastingTabPanel({ value, children }: LastingTabPanelProps) {
  return (
    <TabPanel
      keepMounted
      value={value}
      render={(panel, { hidden }) => (
        <div {...panel}>
          <Visited now={!hidden}>{children}</Visited>
        </div>
      )}
    />
  );
}

interface VisitedProps {
  now: boolean;
  children: ReactNode;
}

/** What is hidden is not drawn anew with each letter that is typed elsewhere. */
const Visited = memo(
  function Visited({ now, children }: VisitedProps) {
    const [before, setBefore] = useState(now);
    const isPlaceInSight = useContext(InSight);
    if (now && !before) setBefore(true);
    return (now || before) && <InSight value={now && isPlaceInSight}>{children}</InSight>;
  },
  (drawn, next) => !drawn.now && !next.now,
);
