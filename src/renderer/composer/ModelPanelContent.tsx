import { Check } from "lucide-react";
import type { KeyboardEvent } from "react";
import type { ModelEndpoint } from "@/renderer/client/chats/agentBootstrap";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { PopoverClose } from "@/renderer/kit/Popover";
import { panelHintClasses, panelRowClasses } from "./panelClasses";

/** The arrow keys go through the list, as they do in a menu. */
function moveFocus(event: KeyboardEvent<HTMLElement>) {
  const { activeElement } = document;
  const next = {
    ArrowDown: activeElement?.nextElementSibling,
    ArrowUp: activeElement?.previousElementSibling,
  }[event.key];
  if (next === undefined) return;
  event.preventDefault();
  if (next instanceof HTMLElement) next.focus();
}

interface ModelPanelContentProps {
  options: readonly ModelEndpoint[];
  selectedId: string | null;
  disabled: boolean;
  onSelect(id: string): void;
}

export function ModelPanelContent(props: ModelPanelContentProps) {
  const { options, selectedId, disabled, onSelect } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  if (options.length === 0) return <p className={panelHintClasses}>{text.modelEmpty}</p>;

  const selected = options.find(({ id }) => id === selectedId);
  return (
    <>
      <div role="listbox" aria-label={text.modelListAria} onKeyDown={moveFocus}>
        {options.map(({ id, name, isDefault }) => (
          <PopoverClose
            key={id}
            role="option"
            aria-selected={id === selectedId}
            disabled={disabled}
            className={panelRowClasses}
            onClick={() => onSelect(id)}
          >
            <span className="min-w-0 flex-1 truncate text-left">
              {name}
              {isDefault && text.modelDefaultSuffix}
            </span>
            {id === selectedId && <Check aria-hidden />}
          </PopoverClose>
        ))}
      </div>
      <p className={panelHintClasses}>
        {selected ? `${selected.provider} · ${selected.modelName}` : text.modelServerDefaultHint}
      </p>
    </>
  );
}
