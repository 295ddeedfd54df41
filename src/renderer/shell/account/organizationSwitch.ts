import { formatApiError } from "@/renderer/client/errors";
import { DesktopHttpError } from "@/renderer/client/http";
import { memberSignal, subscribeMemberScope } from "@/renderer/client/session/memberScope";
import { switchDesktopOrganization } from "@/renderer/client/session/organizations";
import { type AppLocale, readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { leaveBy } from "@/renderer/kit/leaving";
import { createStore } from "@/renderer/kit/store";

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

const atRest: OrganizationSwitch = { switchingTo: null, error: null };
const state = createStore(atRest);
subscribeMemberScope(() => state.set(atRest));

async function switchTo(organizationId: string) {
  const scope = memberSignal();
  state.set({ switchingTo: organizationId, error: null });
  try {
    await switchDesktopOrganization(organizationId);
  } catch (failure) {
    // Nobody else is told of it.
    if (scope.aborted) return;
    state.set({ switchingTo: null, error: describeSwitchFailure(failure, readStoredLocale()) });
  }
}

/** Takes the user to another organisation, one switch at a time. */
export const useOrganizationSwitch = () => ({
  ...state.use(),
  switchTo: (organizationId: string) =>
    state.get().switchingTo ? undefined : leaveBy(() => switchTo(organizationId)),
});
