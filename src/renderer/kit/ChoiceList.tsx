import { Combobox } from "@base-ui/react/combobox";
import { Check, Search } from "lucide-react";
import { useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { popupRowClasses } from "./classes";

const getChoiceMessages = messageTable(
  { search: "搜索", nothingFound: "无结果" },
  { search: "Search", nothingFound: "No results" },
);

interface Choice {
  id: string;
  /** What the search goes by. */
  label: string;
}

interface ChoiceListProps {
  /** Names the list. */
  label: string;
  choices: readonly Choice[];
  chosenId: string | null;
  disabled: boolean;
  onChoose(choice: Choice): void;
}

/**
 * A list with a search field above. What is typed narrows it down, the arrow keys go through it and
 * Enter chooses. It stands in a popover, a dialog or a page.
 */
export function ChoiceList(props: ChoiceListProps) {
  const { label, choices, chosenId, disabled, onChoose } = props;
  const text = getChoiceMessages(useLocale().locale);
  const [typed, setTyped] = useState("");
  const chosen = choices.find(({ id }) => id === chosenId) ?? null;

  return (
    <Combobox.Root
      inline
      open
      autoHighlight
      items={choices}
      value={chosen}
      onValueChange={(choice) => choice && onChoose(choice)}
      inputValue={typed}
      onInputValueChange={(query, { reason }) => {
        if (reason === "input-change") setTyped(query);
      }}
      disabled={disabled}
    >
      <div className="relative">
        <Search className="-translate-y-1/2 pointer-events-none absolute top-1/2 left-2 size-3.5 text-muted-foreground" />
        <Combobox.Input
          aria-label={label}
          placeholder={text.search}
          className="h-8 w-full border-b bg-transparent pr-2 pl-8 outline-none focus-visible:border-ring"
        />
      </div>
      <Combobox.Empty>
        <p className="px-2 py-1.5 text-muted-foreground text-xs">{text.nothingFound}</p>
      </Combobox.Empty>
      <Combobox.List aria-label={label} className="max-h-64 overflow-y-auto py-1 empty:hidden">
        {(choice: Choice) => (
          <Combobox.Item key={choice.id} value={choice} className={popupRowClasses}>
            <span className="min-w-0 flex-1 truncate">{choice.label}</span>
            <Combobox.ItemIndicator>
              <Check />
            </Combobox.ItemIndicator>
          </Combobox.Item>
        )}
      </Combobox.List>
    </Combobox.Root>
  );
}
