import type { ModelEndpoint } from "@/renderer/client/chats/agentBootstrap";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { ChoiceList } from "@/renderer/kit/ChoiceList";
import { panelHintClasses } from "./panelClasses";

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
      <ChoiceList
        label={text.modelListAria}
        choices={options.map(({ id, name, isDefault }) => ({
          id,
          label: isDefault ? name + text.modelDefaultSuffix : name,
        }))}
        chosenId={selectedId}
        disabled={disabled}
        onChoose={({ id }) => onSelect(id)}
      />
      <p className={panelHintClasses}>
        {selected
          ? [selected.provider, selected.modelName].filter(Boolean).join(" · ")
          : text.modelServerDefaultHint}
      </p>
    </>
  );
}
