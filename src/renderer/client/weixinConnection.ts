import { api } from "./requests";
import { withQuery } from "./servicePaths";

// The user's own Weixin account, which nobody else in the organisation can use.

const WEIXIN_PATH = "/v1/connections/weixin";

export const getMyWeixinConnection = () => api.get(`${WEIXIN_PATH}/me`);
export const installMyWeixinConnection = () => api.post(`${WEIXIN_PATH}/install`, {});
export const disconnectMyWeixinConnection = () => api.delete(WEIXIN_PATH);

/** Begins a login; answers its ticket, and what its QR code holds. */
export const startMyWeixinQrLogin = () =>
  api.post<{ qrcode: string; qrcodeImageContent: string }>(`${WEIXIN_PATH}/qr/start`, {});

interface WeixinLogin {
  /** "scaned", as the service spells it, "confirmed", "expired", or anything else while it waits. */
  status: string;
  connection?: { endpointId?: string; boundWechatUser?: string } | null;
}

/** How the login with this ticket stands. */
export const pollMyWeixinQrLogin = (qrcode: string) =>
  api.get<WeixinLogin>(withQuery(`${WEIXIN_PATH}/qr/status`, { qrcode }));
