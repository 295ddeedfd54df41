import { ChevronDown, Plus, Search, X } from "lucide-react";
import { useRef, useState } from "react";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { Input } from "@/renderer/kit/Input";
import { useOpenedField } from "./openedField";
import { SessionList } from "./SessionList";

interface SearchFieldProps {
  value: string;
  onChange(text: string): void;
  onClose(): void;
}

function SearchField({ value, onChange, onClose }: SearchFieldProps) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const field = useOpenedField((key) => {
    if (key === "Escape") onClose();
    return key === "Escape";
  });
  return (
    <Input
      ref={field}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      placeholder={text.searchSessionsPlaceholder}
      aria-label={text.searchSessionsAria}
      className="mb-1 h-7 rounded-md px-2 text-ui sm:h-7"
    />
  );
}

/** The user's chats in the sidebar: to be opened, found, renamed and archived. */
export function DesktopSessionRail({ onNewChat }: { onNewChat(): void }) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const [sectionOpen, setSectionOpen] = useState(true);
  /** Null while the search is closed. */
  const [search, setSearch] = useState<string | null>(null);
  const searchButton = useRef<HTMLButtonElement>(null);

  function toggleSearch() {
    if (search === null) setSectionOpen(true);
    setSearch(search === null ? "" : null);
  }

  function closeSearch() {
    setSearch(null);
    searchButton.current?.focus();
  }

  return (
    <section aria-label={text.sessionListAria}>
      <header className="flex h-7 items-center pr-1 pl-2 text-muted-foreground">
        <button
          type="button"
          aria-expanded={sectionOpen}
          aria-label={text.conversationsSectionToggleAria}
          onClick={() => setSectionOpen(!sectionOpen)}
          className="flex min-w-0 flex-1 items-center gap-2 rounded-sm text-xs hover:text-foreground"
        >
          <ChevronDown aria-hidden className={cn("p-1 stroke-2", !sectionOpen && "-rotate-90")} />
          <span className="truncate">{text.sessionsTitle}</span>
        </button>
        <IconButton size="icon-xs" label={text.newChat} onClick={onNewChat}>
          <Plus aria-hidden />
        </IconButton>
        <IconButton
          ref={searchButton}
          size="icon-xs"
          label={search === null ? text.showSearchSessionsAria : text.hideSearchSessionsAria}
          aria-pressed={search !== null}
          onClick={toggleSearch}
        >
          {search === null ? <Search aria-hidden /> : <X aria-hidden />}
        </IconButton>
      </header>
      {sectionOpen && search !== null && (
        <SearchField value={search} onChange={setSearch} onClose={closeSearch} />
      )}
      {sectionOpen && <SessionList search={search ?? ""} />}
    </section>
  );
}
