import { type AppLocale, readStoredLocale } from "@/renderer/i18n/locale";
import {
  isDesktopNetworkFailureMessage,
  stripIpcInvokePrefix,
} from "@/renderer/i18n/networkFailure";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { isPassingStatus } from "./connection";
import { DesktopHttpError } from "./http";
import { parseRecord, type ServiceRecord, stringArray } from "./serviceRecords";

/** A status with a page's markup behind it, or with nothing. */
const WORDLESS =
  /<!DOCTYPE\s+html|<\s*html[\s>]|(?:HTTP\s+\d{3}|\(\d{3}\)):\s*(?:<|$)|Web API\s+\S+\s+\d{3}:\s*</i;

/** What the language itself says of a fault, here or in the host. It speaks to programmers. */
const PROGRAM_FAULT = /^(?:Type|Syntax|Range|Reference)Error\b/;

/** The record with which the service has refused a call; null when there is none. */
export function refusalOf(error: unknown) {
  if (!(error instanceof Error)) return null;
  // What the service has answered to the host stands at the end of the host's own words.
  return parseRecord(
    error instanceof DesktopHttpError ? error.bodyText : error.message.replace(/^[^{]*/, ""),
  );
}

/** The reason that such a record gives, in the service's own words; empty where it gives none. */
export function reasonIn({ error, detail, details, message }: ServiceRecord) {
  const texts = stringArray([error, detail, details, message]).map((text) => text.trim());
  return texts.find(Boolean) ?? "";
}

/** Why the service has refused a call, in its own words; empty where it gives no reason. */
export const refusalReason = (error: unknown) => reasonIn(refusalOf(error) ?? {});

/** One line for the screen, whatever went wrong; never a page's markup and never empty. */
export function formatApiErrorMessage(
  error: unknown,
  messages: { requestFailed: string; networkUnavailable: string },
) {
  const raw = error instanceof Error ? error.message.trim() : "";
  if (!raw) return messages.requestFailed;
  const reason = refusalReason(error);
  if (!reason && isDesktopNetworkFailureMessage(raw)) return messages.networkUnavailable;
  const text = reason || stripIpcInvokePrefix(raw);
  if ([String(error), text].some((words) => PROGRAM_FAULT.test(words))) {
    return messages.requestFailed;
  }
  if (!WORDLESS.test(text || raw)) return text || messages.requestFailed;
  const status = /(?:HTTP\s+|\()(\d{3})/i.exec(text || raw)?.[1];
  return status ? `${messages.requestFailed} (${status})` : messages.requestFailed;
}

export function formatApiError(error: unknown, locale: AppLocale = readStoredLocale()) {
  return formatApiErrorMessage(error, getDesktopShellMessages(locale));
}

/** Whether the same call may well succeed a little later. */
export function isRetryableDesktopFetchError(error: unknown) {
  const status = (error as { status?: unknown } | null | undefined)?.status;
  if (typeof status === "number") return isPassingStatus(status);
  const text = error instanceof Error ? error.message : String(error);
  // The status of a call that the host has made is only told in its words.
  const told = / failed \((\d{3})\)/.exec(text)?.[1];
  return told ? isPassingStatus(Number(told)) : isDesktopNetworkFailureMessage(text);
}

/** What Node and Chromium say when they have found no way to a server. */
const NO_WAY =
  /getaddrinfo|connect e[a-z]+|connect timeout|err_(?:internet_disconnected|name_not_resolved|address_unreachable|connection_refused|connection_timed_out|proxy_connection_failed)/i;

/** Whether a request cannot have reached anybody. */
export const hasNotLeft = (error: unknown) =>
  (error as { status?: number }).status === undefined && NO_WAY.test(String(error));

/** There was no reply, or only that of a gateway which has waited for one in vain. */
const UNANSWERED = [undefined, 0, 408, 502, 503, 504];

/** Whether nobody has answered what was sent, in a way to be understood. It may have been done. */
export const isUnanswered = (error: unknown) =>
  UNANSWERED.includes((error as { status?: number }).status) && !refusalReason(error);
