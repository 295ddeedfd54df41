import { Languages } from "lucide-react";
import { useLocale } from "@/renderer/i18n/locale";
import { getSiteUi } from "@/renderer/i18n/site";
import { getLocaleChoices } from "../appearanceChoices";
import { Choices, type SwitcherProps } from "./Choices";
import { RailChoices } from "./RailChoices";

export function LocaleSwitcher({
  variant = "default",
  expanded = true,
  compact = false,
}: SwitcherProps) {
  const { locale, setLocale } = useLocale();
  const choice = {
    name: getSiteUi(locale).localeSwitcherAria,
    value: locale,
    choices: getLocaleChoices(locale),
    onChoose: setLocale,
  };
  if (variant === "rail") return <RailChoices {...choice} icon={Languages} expanded={expanded} />;
  return <Choices {...choice} compact={compact} />;
}
