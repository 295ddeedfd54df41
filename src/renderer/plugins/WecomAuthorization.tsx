import { useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { Button } from "@/renderer/kit/Button";
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from "@/renderer/kit/Collapsible";
import { SpokenStatus } from "@/renderer/kit/Status";
import { Section } from "./EditorSection";
import type { PluginShelfAction } from "./shelfActions";
import { useAwaitedScan } from "./shelfOrders";

interface WecomAuthorizationProps {
  busy: boolean;
  onAction(action: PluginShelfAction): void;
}

/** Signs WeCom's program on this computer in: with a code to scan, or in the system's terminal. */
export function WecomAuthorization({ busy, onAction }: WecomAuthorizationProps) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const isScanAwaited = useAwaitedScan();
  const [isManualOpen, setManualOpen] = useState(false);

  function signInByHand() {
    setManualOpen(true);
    onAction({ type: "auth-wecom", method: "manual" });
  }

  return (
    <Section title={text.wecomAuthTitle}>
      <p className="text-muted-foreground">{text.wecomAuthQrDesc}</p>
      <Button
        className="w-fit"
        busy={busy}
        onClick={() => onAction({ type: "auth-wecom", method: "qr" })}
      >
        {isScanAwaited ? text.wecomAuthQrWaiting : text.wecomAuthQrAction}
      </Button>
      {isScanAwaited && (
        <SpokenStatus className="text-muted-foreground">{text.wecomAuthQrAgain}</SpokenStatus>
      )}
      <Collapsible open={isManualOpen} onOpenChange={signInByHand}>
        <CollapsibleTrigger>{text.wecomAuthManualTitle}</CollapsibleTrigger>
        <CollapsibleContent className="grid gap-1 text-muted-foreground">
          <p>{text.wecomAuthManualDesc}</p>
          <p>{text.wecomAuthTerminalHint}</p>
        </CollapsibleContent>
      </Collapsible>
    </Section>
  );
}
