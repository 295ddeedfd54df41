import { Tabs as BaseTabs } from "@base-ui/react/tabs";
import { createContext, useContext } from "react";
import { cn, type Styled } from "./classes";
import { segmentBandClasses, segmentClasses } from "./Segmented";

export const Tabs = BaseTabs.Root;

/** "line" leads through the parts of a screen, "default" is a choice within one of them. */
type Variant = "default" | "line";

const ListVariant = createContext<Variant>("default");

interface TabsListProps extends BaseTabs.List.Props {
  variant?: Variant;
  className?: string;
}

/** Where there is no room for all tabs, they scroll. */
export function TabsList({ variant = "default", className, ...props }: TabsListProps) {
  return (
    <ListVariant value={variant}>
      <BaseTabs.List
        className={cn(
          variant === "line" ? "-mx-3 flex h-12" : segmentBandClasses,
          "max-w-full overflow-x-auto [scrollbar-width:none]",
          className,
        )}
        {...props}
      />
    </ListVariant>
  );
}

function lineTabClasses(active: boolean) {
  return cn(
    "-outline-offset-3 relative shrink-0 select-none whitespace-nowrap px-3 text-muted-foreground transition-colors hover:text-foreground",
    "data-disabled:pointer-events-none data-disabled:opacity-50",
    active &&
      "text-foreground after:absolute after:inset-x-3 after:bottom-0 after:h-0.5 after:rounded-full after:bg-primary",
  );
}

export function Tab({ className, ...props }: Styled<BaseTabs.Tab.Props>) {
  const classes = useContext(ListVariant) === "line" ? lineTabClasses : segmentClasses;
  return <BaseTabs.Tab className={({ active }) => cn(classes(active), className)} {...props} />;
}

/** What a tab opens. With `keepMounted`, what was typed there stays while another one is open. */
export function TabPanel({ className, ...props }: Styled<BaseTabs.Panel.Props>) {
  return <BaseTabs.Panel className={cn("outline-none", className)} {...props} />;
}
