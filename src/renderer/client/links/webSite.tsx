import { ArrowUpRight } from "lucide-react";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Button } from "@/renderer/kit/Button";
import { resolveDesktopExternalHref } from "./externalHref";

/** Opens a page of the web site in a window of its own. */
export async function openOnWebSite(href: string) {
  const address = resolveDesktopExternalHref(href);
  await window.api
    ?.openDetailsInApp(address)
    .catch((error) => console.warn("[links] not opened", address, error));
}

/** Says what the service takes from its web site alone, and leads there. */
export function OnWebSite({ what, href }: { what: string; href: string }) {
  const text = getDesktopShellMessages(useLocale().locale);
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 text-muted-foreground">
      <p className="text-pretty">{what}</p>
      <Button variant="outline" size="sm" onClick={() => openOnWebSite(href)}>
        <ArrowUpRight />
        {text.openOnWebSite}
      </Button>
    </div>
  );
}
