import { useLocale } from "@/renderer/i18n/locale";
import { getSiteUi } from "@/renderer/i18n/site";
import { useTheme } from "@/renderer/kit/theme";
import { getThemeChoices, themeIcons } from "../appearanceChoices";
import { Choices, type SwitcherProps } from "./Choices";
import { RailChoices } from "./RailChoices";

/** The roomy form also tells which theme the system has at the moment. */
export function ThemeSwitcher({
  variant = "default",
  expanded = true,
  compact = false,
}: SwitcherProps) {
  const { locale } = useLocale();
  const { preference, resolved, setPreference } = useTheme();
  const text = getSiteUi(locale);
  const choice = {
    name: text.themeSwitcherAria,
    value: preference,
    choices: getThemeChoices(locale),
    onChoose: setPreference,
  };
  if (variant === "rail") {
    return <RailChoices {...choice} icon={themeIcons[preference]} expanded={expanded} />;
  }
  const current = resolved === "dark" ? text.themeDark : text.themeLight;
  const note = locale === "en" ? `Currently ${current}` : `当前 ${current}`;
  const showsNote = !compact && preference === "system";
  return <Choices {...choice} compact={compact} notes={showsNote ? { system: note } : undefined} />;
}
