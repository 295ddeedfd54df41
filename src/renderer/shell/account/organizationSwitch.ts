import { formatApiError } from "@/renderer/client/errors";
import { DesktopHttpError } from "@/renderer/client/http";
import { switchDesktopOrganization } from "@/renderer/client/session/organizations";
import { createPassingStore } from "@/renderer/client/session/ownedStore";
import { type AppLocale, readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { leaveBy } from "@/renderer/kit/leaving";

export function describeSwitchFailure(failure: unknown, locale: AppLocale) {
  const text = getDesktopShellMessages(locale);
  const status = failure instanceof DesktopHttpError ? failure.status : null;
  if (status === 401) return text.loginExpiredNotice;
  const reason =
    status === 403 || status === 404
      ? "（组织权限已变更，请刷新后重试）"
      : `：${formatApiError(failure, locale)}`;
  return text.accountSwitchOrganizationFailed + reason;
}

interface OrganizationSwitch {
  switchingTo: string | null;
  error: string | null;
}

const running = createPassingStore<OrganizationSwitch>(() => ({ switchingTo: null, error: null }));

async function switchTo(organizationId: string) {
  // Nobody else is told of it.
  const own = running.present();
  own.set({ switchingTo: organizationId, error: null });
  try {
    await switchDesktopOrganization(organizationId);
  } catch (failure) {
    own.set({ switchingTo: null, error: describeSwitchFailure(failure, readStoredLocale()) });
  }
}

/** Takes the user to another organisation, one switch at a time. */
export const useOrganizationSwitch = () => ({
  ...running.use(),
  switchTo: (organizationId: string) =>
    running.get().switchingTo ? undefined : leaveBy(() => switchTo(organizationId)),
});
