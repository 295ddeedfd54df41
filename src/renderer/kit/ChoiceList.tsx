import { Combobox } from "@base-ui/react/combobox";
import { Check, Search } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { popupRowClasses } from "./classes";

const getChoiceMessages = messageTable(
  { search: "搜索", nothingFound: "无结果" },
  { search: "Search", nothingFound: "No results" },
);

const noteClasses = "px-2 py-1.5 text-muted-foreground text-xs";

interface Choice {
  id: string;
  /** What the search goes by. */
  label: string;
}

interface ChoiceListProps<Item extends Choice> {
  /** Names the list. */
  label: string;
  choices: readonly Item[];
  chosenId?: string | null;
  disabled?: boolean;
  placeholder?: string;
  /**
   * Where somebody else searches, such as the service, the choices are shown as they come. `busy`
   * says that more are on their way.
   */
  search?: { query: string; onChange(query: string): void; busy?: ReactNode };
  onChoose(choice: Item): void;
  /** Draws a row; the label alone without it. */
  children?(choice: Item): ReactNode;
}

/**
 * A list with a search field above. What is typed narrows it down, the arrow keys go through it and
 * Enter chooses. It stands in a popover, a dialog or a page.
 */
export function ChoiceList<Item extends Choice>(props: ChoiceListProps<Item>) {
  const { label, choices, chosenId, disabled, search, onChoose, children } = props;
  const text = getChoiceMessages(useLocale().locale);
  const [typed, setTyped] = useState("");
  const chosen = choices.find(({ id }) => id === chosenId) ?? null;

  return (
    <Combobox.Root<Item>
      inline
      open
      autoHighlight
      items={choices}
      value={chosen}
      onValueChange={(choice) => choice && onChoose(choice)}
      inputValue={search?.query ?? typed}
      onInputValueChange={(query, { reason }) => {
        if (reason === "input-change") (search?.onChange ?? setTyped)(query);
      }}
      filter={search && null}
      disabled={disabled}
    >
      <div className="relative">
        <Search className="-translate-y-1/2 pointer-events-none absolute top-1/2 left-2 size-3.5 text-muted-foreground" />
        <Combobox.Input
          aria-label={label}
          placeholder={props.placeholder ?? text.search}
          className="h-8 w-full border-b bg-transparent pr-2 pl-8 outline-none focus-visible:border-ring"
        />
      </div>
      <Combobox.Status>
        {search?.busy && <p className={noteClasses}>{search.busy}</p>}
      </Combobox.Status>
      <Combobox.Empty>
        {!search?.busy && <p className={noteClasses}>{text.nothingFound}</p>}
      </Combobox.Empty>
      <Combobox.List aria-label={label} className="max-h-64 overflow-y-auto py-1 empty:hidden">
        {(choice: Item) => (
          <Combobox.Item key={choice.id} value={choice} className={popupRowClasses}>
            <span className="min-w-0 flex-1 truncate">{children?.(choice) ?? choice.label}</span>
            <Combobox.ItemIndicator>
              <Check />
            </Combobox.ItemIndicator>
          </Combobox.Item>
        )}
      </Combobox.List>
    </Combobox.Root>
  );
}
