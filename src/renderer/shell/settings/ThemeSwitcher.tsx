import { useLocale } from "@/renderer/i18n/locale";
import { getSiteUi } from "@/renderer/i18n/site";
import { getThemeChoices } from "../appearanceChoices";
import { useTheme } from "../theme";
import { Choices } from "./Choices";

export function ThemeSwitcher() {
  const { locale } = useLocale();
  const { preference, setPreference } = useTheme();
  return (
    <Choices
      name={getSiteUi(locale).themeSwitcherAria}
      value={preference}
      choices={getThemeChoices(locale)}
      onChoose={setPreference}
    />
  );
}
