import { useState } from "react";
import { formatApiError } from "@/renderer/client/errors";
import { DesktopHttpError } from "@/renderer/client/http";
import { refreshDesktopAuth } from "@/renderer/client/session/auth";
import { switchDesktopOrganization } from "@/renderer/client/session/organizations";
import { type AppLocale, useLocale } from "@/renderer/i18n/locale";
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

/** Takes the user to another organisation, one switch at a time. */
export function useOrganizationSwitch(onSwitched: () => void) {
  const { locale } = useLocale();
  const [switchingTo, setSwitchingTo] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);

  async function switchTo(organizationId: string) {
    setSwitchingTo(organizationId);
    setError(null);
    try {
      await switchDesktopOrganization(organizationId);
      await refreshDesktopAuth();
      onSwitched();
    } catch (failure) {
      setError(describeSwitchFailure(failure, locale));
    }
    setSwitchingTo(null);
  }

  return {
    switchingTo,
    error,
    switchTo: (organizationId: string) =>
      switchingTo ? undefined : leaveBy(() => switchTo(organizationId)),
  };
}
