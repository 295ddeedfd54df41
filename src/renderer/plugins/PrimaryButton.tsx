import type { ComponentProps } from "react";
import { zavikConfig } from "@/bridge/serviceAddresses";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { Button } from "@/renderer/kit/Button";
import {
  buildPluginThinAction,
  openSystemBrowser,
  type PluginPrimaryAction,
  type PluginShelfAction,
  resolvePluginThinPrimary,
} from "./shelfActions";
import type { PluginShelfItem } from "./shelfItems";
import { useAwaitedScan } from "./shelfOrders";

type Texts = ReturnType<typeof getDesktopPagesMessages>;

function pluginPrimaryActionLabel(primary: NonNullable<PluginPrimaryAction>, text: Texts) {
  const labels = {
    "install-wecom": text.pluginsInstallLocal,
    "auth-wecom": text.pluginsLoginLocal,
    "install-skill": text.pluginsInstallSkill,
    "install-connection": text.pluginsInstallConnection,
    "authorize-connection": text.pluginsAuthorizeConnection,
    "complete-on-web": text.pluginsCompleteOnWeb,
    "fork-expert": text.pluginsRecruitExpert,
  };
  return labels[primary];
}

interface PrimaryButtonProps extends Pick<ComponentProps<typeof Button>, "variant" | "size"> {
  item: PluginShelfItem;
  busy: boolean;
  onAction(action: PluginShelfAction): void;
}

/** The next step for an item; nothing when there is none. */
export function PrimaryButton({ item, busy, onAction, ...look }: PrimaryButtonProps) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const primary = resolvePluginThinPrimary(item);
  const isScanAwaited = useAwaitedScan() && primary === "auth-wecom";
  if (!primary) return null;

  function act() {
    if (primary === "complete-on-web") {
      openSystemBrowser(`${zavikConfig.webBaseUrl}/admin/mcp-connections`);
    } else if (primary) onAction(buildPluginThinAction(item, primary));
  }

  return (
    <Button busy={busy} onClick={act} {...look}>
      {isScanAwaited ? text.wecomAuthQrWaiting : pluginPrimaryActionLabel(primary, text)}
    </Button>
  );
}
