import { formatApiError } from "@/renderer/client/errors";
import { pollMyWeixinQrLogin, startMyWeixinQrLogin } from "@/renderer/client/weixinConnection";
import { wait } from "@/renderer/kit/wait";

type Stage =
  | { name: "loading" | "expired" }
  | { name: "ready" | "scanned"; code: string }
  | { name: "confirmed"; user: string | undefined }
  | { name: "error"; reason: string };

const POLL_INTERVAL_MS = 2000;

/** Follows one login from its QR code to its end. Nothing is heard of it after `signal` has ended. */
export async function followWeixinLogin(
  signal: AbortSignal,
  show: (stage: Stage) => void,
  onConnected: (endpointId: string) => void,
) {
  const tell = (stage: Stage) => signal.aborted || show(stage);
  tell({ name: "loading" });
  try {
    const { qrcode, qrcodeImageContent: code } = await startMyWeixinQrLogin();
    tell({ name: "ready", code });
    for (;;) {
      await wait(POLL_INTERVAL_MS);
      if (signal.aborted) return;
      const { status, connection } = await pollMyWeixinQrLogin(qrcode);
      if (signal.aborted) return;
      // The service spells it like this.
      if (status === "scaned") tell({ name: "scanned", code });
      if (status === "expired") return tell({ name: "expired" });
      if (status !== "confirmed") continue;
      tell({ name: "confirmed", user: connection?.boundWechatUser });
      if (connection?.endpointId) onConnected(connection.endpointId);
      return;
    }
  } catch (error) {
    tell({ name: "error", reason: formatApiError(error) });
  }
}

export type WeixinLoginStage = Stage;
