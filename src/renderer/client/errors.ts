import { type AppLocale, readStoredLocale } from "@/renderer/i18n/locale";
import {
  isDesktopNetworkFailureMessage,
  stripIpcInvokePrefix,
} from "@/renderer/i18n/networkFailure";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { isPassingStatus } from "./session/renewal";

const HTML_PAGE = /<!DOCTYPE\s+html|<\s*html[\s>]|HTTP\s+\d{3}:\s*<|Web API\s+\S+\s+\d{3}:\s*</i;

/** One line for the screen, whatever went wrong; never a page's markup and never empty. */
export function formatApiErrorMessage(
  error: unknown,
  messages: { requestFailed: string; networkUnavailable: string },
) {
  const raw = error instanceof Error ? error.message.trim() : "";
  if (!raw) return messages.requestFailed;
  if (isDesktopNetworkFailureMessage(raw)) return messages.networkUnavailable;
  const text = stripIpcInvokePrefix(raw);
  if (!HTML_PAGE.test(text || raw)) return text || messages.requestFailed;
  const status = /HTTP\s+(\d{3})/i.exec(text || raw)?.[1];
  return status ? `${messages.requestFailed} (${status})` : messages.requestFailed;
}

export function formatApiError(error: unknown, locale: AppLocale = readStoredLocale()) {
  return formatApiErrorMessage(error, getDesktopShellMessages(locale));
}

/** What the host says of a request that it could not carry out, without the service's markup. */
export function hostErrorText(error: unknown) {
  const text = stripIpcInvokePrefix(error instanceof Error ? error.message : String(error));
  return text.replace(/:?\s*<(!doctype|html)\b.*/is, "");
}

/** Whether the same call may well succeed a little later. */
export function isRetryableDesktopFetchError(error: unknown) {
  const status = (error as { status?: unknown } | null | undefined)?.status;
  if (typeof status === "number") return isPassingStatus(status);
  return isDesktopNetworkFailureMessage(error instanceof Error ? error.message : String(error));
}
