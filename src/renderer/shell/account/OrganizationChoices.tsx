import { useLoaded } from "@/renderer/client/loading";
import { useMember } from "@/renderer/client/session/memberScope";
import { fetchDesktopOrganizations } from "@/renderer/client/session/organizations";
import { useUserProfile } from "@/renderer/client/session/profile";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import {
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
} from "@/renderer/kit/DropdownMenuChoices";
import { LongList } from "@/renderer/kit/LongList";
import { DesktopOrgLogoMark } from "./DesktopOrgLogoMark";
import { useOrganizationSwitch } from "./organizationSwitch";

/** The user's organisations. They are loaded whenever the menu opens; the known ones show at once. */
export function OrganizationChoices() {
  const text = getDesktopShellMessages(useLocale().locale);
  const profile = useUserProfile();
  const { switchingTo, error: switchError, switchTo } = useOrganizationSwitch();
  const { error: loadError, loading } = useLoaded("organizations", fetchDesktopOrganizations);
  const selectedId = useMember()?.organizationId;
  const organizations = profile?.organizations ?? [];
  const errors = [loadError ? text.accountLoadOrganizationsFailed : null, switchError].filter(
    (message) => message !== null,
  );
  const firstLoad = loading && organizations.length === 0;
  // Whoever has been removed from the selected one needs a way to the last one left.
  const hasChoice = organizations.some(({ id }) => id !== selectedId);
  if (!firstLoad && !hasChoice && errors.length === 0) return null;

  return (
    <>
      <DropdownMenuRadioGroup
        aria-label={text.accountOrganizations}
        value={selectedId}
        onValueChange={(id) => {
          if (id !== selectedId) void switchTo(id);
        }}
      >
        {firstLoad && (
          <p className="px-2 py-1 text-muted-foreground">{text.accountLoadingOrganizations}</p>
        )}
        <LongList rows={organizations}>
          {({ id, name, logoUrl }) => (
            <DropdownMenuRadioItem key={id} value={id} disabled={switchingTo !== null}>
              <DesktopOrgLogoMark name={name} logoUrl={logoUrl} active={id === selectedId} />
              <span className="min-w-0 truncate">
                {id === switchingTo ? text.accountSwitchingOrganization : name}
              </span>
            </DropdownMenuRadioItem>
          )}
        </LongList>
        {errors.map((message) => (
          <p
            key={message}
            role="alert"
            className="wrap-anywhere px-2 py-1 text-destructive text-xs"
          >
            {message}
          </p>
        ))}
      </DropdownMenuRadioGroup>
      <DropdownMenuSeparator />
    </>
  );
}
