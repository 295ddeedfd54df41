import type { LocalCliProvider } from "@/bridge/localCli";
import type { AppLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";

const labels = {
  claude: "settingsLocalCliProviderClaude",
  codex: "settingsLocalCliProviderCodex",
  cursor: "settingsLocalCliProviderCursor",
} as const satisfies Record<LocalCliProvider, string>;

/** The coding agents that this computer can run, in the order in which they are shown. */
export const PROVIDER_ORDER = Object.keys(labels) as LocalCliProvider[];

export const getProviderLabel = (provider: LocalCliProvider, locale: AppLocale) =>
  getDesktopPagesMessages(locale)[labels[provider]];
