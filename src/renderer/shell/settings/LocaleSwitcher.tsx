import { useLocale } from "@/renderer/i18n/locale";
import { getSiteUi } from "@/renderer/i18n/site";
import { getLocaleChoices } from "../appearanceChoices";
import { Choices } from "./Choices";

export function LocaleSwitcher() {
  const { locale, setLocale } = useLocale();
  return (
    <Choices
      name={getSiteUi(locale).localeSwitcherAria}
      value={locale}
      choices={getLocaleChoices(locale)}
      onChoose={setLocale}
    />
  );
}
