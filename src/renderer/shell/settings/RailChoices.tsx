import type { LucideIcon } from "lucide-react";
import { useState } from "react";
import { buttonVariants } from "@/renderer/kit/Button";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuTrigger,
} from "@/renderer/kit/DropdownMenu";
import {
  DropdownMenuChoices,
  type DropdownMenuChoicesProps,
} from "@/renderer/kit/DropdownMenuChoices";

interface RailChoicesProps<Value extends string> extends DropdownMenuChoicesProps<Value> {
  name: string;
  icon: LucideIcon;
  /** The rail has room for the chosen label. */
  expanded: boolean;
}

/** The same choices behind one button, for a place as narrow as a rail. */
export function RailChoices<Value extends string>(props: RailChoicesProps<Value>) {
  const { name, icon: Icon, expanded, value, choices, onChoose } = props;
  const [open, setOpen] = useState(false);
  const label = choices.find((choice) => choice.value === value)?.label;

  function choose(next: Value) {
    onChoose(next);
    setOpen(false);
  }

  return (
    <DropdownMenu open={open} onOpenChange={setOpen} modal={false}>
      <DropdownMenuTrigger
        aria-label={name}
        aria-description={label}
        title={expanded ? undefined : label}
        className={buttonVariants({ variant: "ghost", size: expanded ? "sm" : "icon-sm" })}
      >
        <Icon aria-hidden />
        {expanded && label}
      </DropdownMenuTrigger>
      <DropdownMenuContent aria-label={name}>
        <DropdownMenuChoices value={value} choices={choices} onChoose={choose} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
