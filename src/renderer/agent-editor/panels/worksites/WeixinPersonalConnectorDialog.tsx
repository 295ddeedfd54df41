import { QRCodeSVG } from "qrcode.react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { Button } from "@/renderer/kit/Button";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from "@/renderer/kit/Dialog";
import { SpokenStatus } from "@/renderer/kit/Status";
import { followWeixinLogin, type WeixinLoginStage } from "./weixinLogin";

interface WeixinLoginProps {
  onConnected(endpointId: string): void;
}

interface WeixinPersonalConnectorDialogProps extends WeixinLoginProps {
  open: boolean;
  onClose(): void;
}

export function WeixinPersonalConnectorDialog(props: WeixinPersonalConnectorDialogProps) {
  const { open, onClose, onConnected } = props;
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent className="max-w-sm">
        <DialogHeader>
          <DialogTitle>扫码授权微信 Kelbot</DialogTitle>
          <DialogDescription>
            授权后，它会加入你的个人渠道候选；凭据只属于你本人，不与组织内其他人共享。
          </DialogDescription>
        </DialogHeader>
        <WeixinLogin onConnected={onConnected} />
      </DialogContent>
    </Dialog>
  );
}

/** Begins a login as soon as it is drawn, and ends it when it goes. */
function WeixinLogin({ onConnected }: WeixinLoginProps) {
  const [stage, setStage] = useState<WeixinLoginStage>({ name: "loading" });
  const [attempt, setAttempt] = useState(0);
  const connected = useRef(onConnected);
  useEffect(() => {
    connected.current = onConnected;
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: every attempt begins anew
  useEffect(() => {
    const end = new AbortController();
    void followWeixinLogin(end.signal, setStage, (id) => connected.current(id));
    return () => end.abort();
  }, [attempt]);

  const again = (label: string) => (
    <Button variant="link" size="sm" className="underline" onClick={() => setAttempt(attempt + 1)}>
      {label}
    </Button>
  );

  switch (stage.name) {
    case "loading":
      return <Square>正在获取二维码…</Square>;
    case "confirmed":
      return (
        <Square>
          已加入个人渠道
          {stage.user && <b className="text-foreground">{stage.user}</b>}
        </Square>
      );
    case "expired":
      return (
        <Square>
          二维码已过期
          {again("重新获取")}
        </Square>
      );
    case "error":
      return (
        <Square>
          <span role="alert" className="text-destructive">
            {stage.reason}
          </span>
          {again("重试")}
        </Square>
      );
    default:
      return (
        <div className="grid justify-items-center gap-2">
          <QRCodeSVG
            value={stage.code}
            size={240}
            marginSize={1}
            role="img"
            aria-label="微信 Kelbot 登录二维码"
            className="rounded-lg border"
          />
          <SpokenStatus>
            {stage.name === "scanned" ? "已扫码，等待你在微信内确认" : "用微信扫码登录"}
          </SpokenStatus>
        </div>
      );
  }
}

function Square({ children }: { children: ReactNode }) {
  return (
    <div className="mx-auto grid size-60 place-content-center justify-items-center gap-1 text-center text-muted-foreground">
      {children}
    </div>
  );
}
