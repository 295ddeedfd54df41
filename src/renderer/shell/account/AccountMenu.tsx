import { BookOpen, Languages, LogIn, LogOut, Power } from "lucide-react";
import { resolveDesktopExternalHref } from "@/renderer/client/links/externalHref";
import { useAuth } from "@/renderer/client/session/auth";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { getSiteUi } from "@/renderer/i18n/site";
import { DropdownMenuItem } from "@/renderer/kit/DropdownMenu";
import { DropdownMenuSeparator } from "@/renderer/kit/DropdownMenuChoices";
import { Spinner } from "@/renderer/kit/Status";
import { useTheme } from "@/renderer/kit/theme";
import { getLocaleChoices, getThemeChoices, themeIcons } from "../appearanceChoices";
import { ChoiceSubmenu } from "./ChoiceSubmenu";

function ThemeChoice() {
  const { locale } = useLocale();
  const { preference, setPreference } = useTheme();
  return (
    <ChoiceSubmenu
      name={getSiteUi(locale).themeSwitcherAria}
      icon={themeIcons[preference]}
      value={preference}
      onChoose={setPreference}
      choices={getThemeChoices(locale)}
    />
  );
}

function LocaleChoice() {
  const { locale, setLocale } = useLocale();
  return (
    <ChoiceSubmenu
      name={getSiteUi(locale).localeSwitcherAria}
      icon={Languages}
      value={locale}
      onChoose={setLocale}
      choices={getLocaleChoices(locale)}
    />
  );
}

function openHelp() {
  window.open(resolveDesktopExternalHref("/help"), "_blank", "noopener");
}

/** The choices of the whole client, help, and the ways in and out. */
export function AccountMenu({ onGoToSignIn }: { onGoToSignIn(): void }) {
  const text = getDesktopShellMessages(useLocale().locale);
  const { isSignedIn, loading, signOut, isSigningOut } = useAuth();
  return (
    <>
      <ThemeChoice />
      <LocaleChoice />
      <DropdownMenuItem onClick={openHelp}>
        <BookOpen aria-hidden />
        {text.accountPlatformDocs}
      </DropdownMenuItem>
      <DropdownMenuSeparator />
      {!loading && !isSignedIn && (
        <DropdownMenuItem onClick={onGoToSignIn}>
          <LogIn aria-hidden />
          {text.accountSignIn}
        </DropdownMenuItem>
      )}
      {isSignedIn && (
        <DropdownMenuItem
          variant="destructive"
          closeOnClick={false}
          aria-busy={isSigningOut}
          onClick={signOut}
        >
          {isSigningOut ? <Spinner className="m-0.5" /> : <LogOut aria-hidden />}
          {text.accountSignOut}
        </DropdownMenuItem>
      )}
      <DropdownMenuItem variant="destructive" onClick={() => window.api?.quit()}>
        <Power aria-hidden />
        {text.accountQuit}
      </DropdownMenuItem>
    </>
  );
}
