import { session, systemPreferences } from "electron";
import { isServiceHost, zavikConfig } from "@/bridge/serviceAddresses";
import { isAddressForTheSystem } from "../links";
import { isAllowedDesktopUrl } from "../network/systemNetwork";
import { isClientPage } from "./clientPage";
import { detailSession } from "./detailWindows";

const harmless = ["clipboard-sanitized-write", "fullscreen"];

/** Other pages of this computer are none of the service's. */
function isServicePage(address: string) {
  if (!URL.canParse(address)) return false;
  const { origin, hostname } = new URL(address);
  return origin === new URL(zavikConfig.webBaseUrl).origin || isServiceHost(hostname);
}

const mayUse = (frame: string, permission: string) =>
  harmless.includes(permission) || isClientPage(frame) || isServicePage(frame);

/**
 * Every frame gets what it asks for unless somebody objects. Pages hold frames of other sites, and
 * those are not to listen, watch, look up where the user is or start other programs.
 */
export function limitPermissions(): void {
  for (const pages of [session.defaultSession, detailSession()]) {
    pages.setPermissionRequestHandler((_page, permission, answer, asked) => {
      const opens = "externalURL" in asked ? asked.externalURL : undefined;
      const isOpenable = permission !== "openExternal" || isAddressForTheSystem(opens ?? "");
      const isAllowed = isOpenable && mayUse(asked.requestingUrl, permission);
      if (isAllowed && permission === "media" && process.platform === "darwin") {
        // Electron does not have macOS ask its user, and until it has, the microphone hears nothing.
        void systemPreferences.askForMediaAccess("microphone").then(answer);
      } else answer(isAllowed);
    });
    // A frame of another site than its page names its origin alone.
    pages.setPermissionCheckHandler((_page, permission, origin, { requestingUrl }) =>
      mayUse(requestingUrl ?? origin, permission),
    );
  }
}

/**
 * A few lines of a drawing can keep the page busy for ever, and everybody sees the avatar that
 * somebody has chosen. Only the service's own drawings are shown.
 */
export function refuseForeignDrawings(): void {
  session.defaultSession.webRequest.onHeadersReceived(
    { urls: ["http://*/*", "https://*/*"], types: ["image"] },
    ({ url, responseHeaders = {} }, answer) => {
      const isDrawing = Object.entries(responseHeaders).some(
        ([name, value]) => /^content-type$/i.test(name) && /svg/i.test(String(value)),
      );
      answer({ cancel: isDrawing && !isAllowedDesktopUrl(url) });
    },
  );
}
