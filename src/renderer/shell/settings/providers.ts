import type { LocalCliProvider } from "@/bridge/localCli";
import type { AppLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";

/** The coding agents that this computer can run, in the order in which they are shown. */
export const PROVIDER_ORDER: LocalCliProvider[] = ["claude", "codex", "cursor"];

export function getProviderLabel(provider: LocalCliProvider, locale: AppLocale) {
  const text = getDesktopPagesMessages(locale);
  const labels: Record<LocalCliProvider, string> = {
    claude: text.settingsLocalCliProviderClaude,
    codex: text.settingsLocalCliProviderCodex,
    cursor: text.settingsLocalCliProviderCursor,
  };
  return labels[provider];
}
