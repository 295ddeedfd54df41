import { CloudOff } from "lucide-react";
import { ActionError } from "@/renderer/client/ActionError";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { useJustShown } from "@/renderer/kit/settled";
import { formatDocumentTime } from "./documentTimes";

interface DocumentConflictBannerProps {
  /** When somebody else has changed the document. */
  currentUpdatedAt: string;
  onKeepLocal(): Promise<void>;
  onDiscardLocal(): Promise<void>;
}

/** Both texts are safe until the user decides. */
export function DocumentConflictBanner(props: DocumentConflictBannerProps) {
  const { currentUpdatedAt, onKeepLocal, onDiscardLocal } = props;
  const { locale } = useLocale();
  const { busy, isBusy, error, run } = useAction<"keep" | "discard">();
  const disabled = useJustShown(currentUpdatedAt) || busy;
  return (
    <div
      role="alert"
      className="flex flex-wrap items-center gap-x-3 gap-y-2 rounded-lg border border-bead-warning/40 bg-bead-warning/8 px-3 py-2.5"
    >
      <CloudOff aria-hidden className="self-start text-warning" />
      <div className="min-w-60 flex-1">
        <b>
          这篇文档在你离线编辑期间被其他人更新了（{formatDocumentTime(currentUpdatedAt, locale)}）
        </b>
        <p className="text-muted-foreground">
          保留本地会覆盖对方的修改；放弃本地会丢弃你未保存的改动，改为加载服务器最新内容。
        </p>
      </div>
      <ActionError error={error} className="order-last w-full" />
      <div className="flex gap-2">
        <Button
          variant="outline"
          size="sm"
          busy={isBusy("discard")}
          disabled={disabled}
          onClick={() => run(onDiscardLocal, "discard")}
        >
          放弃本地改动
        </Button>
        <Button
          size="sm"
          busy={isBusy("keep")}
          disabled={disabled}
          onClick={() => run(onKeepLocal, "keep")}
        >
          保留本地并覆盖
        </Button>
      </div>
    </div>
  );
}
