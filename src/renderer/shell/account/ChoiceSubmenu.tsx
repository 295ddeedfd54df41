import { Menu } from "@base-ui/react/menu";
import { ChevronRight, type LucideIcon } from "lucide-react";
import { useState } from "react";
import { popupRowClasses } from "@/renderer/kit/classes";
import { DropdownMenuContent } from "@/renderer/kit/DropdownMenu";
import {
  DropdownMenuChoices,
  type DropdownMenuChoicesProps,
} from "@/renderer/kit/DropdownMenuChoices";

interface ChoiceSubmenuProps<Value extends string> extends DropdownMenuChoicesProps<Value> {
  /** Says what is chosen here; the entry itself shows the current choice. */
  name: string;
  icon: LucideIcon;
}

/** An entry of a menu that opens a few choices beside it. A choice closes them, not the menu. */
export function ChoiceSubmenu<Value extends string>({
  name,
  icon: Icon,
  value,
  choices,
  onChoose,
}: ChoiceSubmenuProps<Value>) {
  const [open, setOpen] = useState(false);

  function choose(next: Value) {
    onChoose(next);
    setOpen(false);
  }

  const chosen = choices.find((choice) => choice.value === value)?.label;
  return (
    <Menu.SubmenuRoot open={open} onOpenChange={setOpen}>
      <Menu.SubmenuTrigger aria-label={`${name} ${chosen}`} className={popupRowClasses}>
        <Icon aria-hidden />
        {chosen}
        <ChevronRight aria-hidden className="ml-auto" />
      </Menu.SubmenuTrigger>
      <DropdownMenuContent
        aria-label={name}
        side="right"
        sideOffset={8}
        align="center"
        alignOffset={3}
        className="min-w-38"
      >
        <DropdownMenuChoices value={value} choices={choices} onChoose={choose} />
      </DropdownMenuContent>
    </Menu.SubmenuRoot>
  );
}
