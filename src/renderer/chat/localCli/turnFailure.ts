import { parseLocalCliTurnError } from "@/renderer/client/chats/localCliTurns";
import { formatApiError } from "@/renderer/client/errors";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";

export function wrongHostText(displayName: string) {
  const { localCliErrorWrongHost } = getDesktopPagesMessages(readStoredLocale());
  return formatDesktopPagesMessage(localCliErrorWrongHost, { displayName });
}

/** Why a coding agent's turn was not begun. */
export function resolveLocalCliTurnErrorMessage(error: unknown) {
  const text = getDesktopPagesMessages(readStoredLocale());
  const { kind } = parseLocalCliTurnError(error);
  if (kind === "host_offline") return text.localCliErrorHostOffline;
  if (kind === "concurrent") return text.localCliErrorConcurrent;
  return formatApiError(error);
}
