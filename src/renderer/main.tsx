import "./styles/main.css";
import { createRoot } from "react-dom/client";
import { createHashRouter, RouterProvider } from "react-router";
import { zavikConfig } from "@/bridge/serviceAddresses";
import { installExternalLinkInterceptor } from "./client/links/linkClicks";
import { DesktopMarkdownImageAuthProvider } from "./client/pictures/DesktopMarkdownImageAuthProvider";
import { refreshDesktopAuth } from "./client/session/auth";
import { renewOnReturn } from "./client/userReturn";
import { installDesktopWebApiFetchInterceptor } from "./client/webApi/webApiFetch";
import { applyDocumentLocale, LocaleProvider, readStoredLocale } from "./i18n/locale";
import { tellCutTexts } from "./kit/cutTexts";
import { whenWritten } from "./kit/storage";
import { applyThemePreference, readStoredThemePreference, ThemeProvider } from "./kit/theme";
import { App } from "./shell/App";
import { tellFullStorage } from "./shell/fullStorage";
import { followLostFiles } from "./shell/lostFiles";

// The browser writes it to the disk up to a minute later, too late for a client that is killed.
whenWritten(() => window.api?.writeStorage());

// Both spare the start a second drawing: the session is known by the first one, and a redirect
// to the first screen would come after it.
void refreshDesktopAuth();
if (!location.hash) history.replaceState(null, "", "#/agent");

applyThemePreference(readStoredThemePreference());
applyDocumentLocale(readStoredLocale());
installExternalLinkInterceptor();
installDesktopWebApiFetchInterceptor(zavikConfig.webBaseUrl, zavikConfig.apiBaseUrl);
renewOnReturn();
tellCutTexts();
followLostFiles();
tellFullStorage();
document.documentElement.dataset.platform = window.electron?.process.platform ?? "darwin";

const router = createHashRouter([
  {
    path: "*",
    element: (
      <DesktopMarkdownImageAuthProvider>
        <App />
      </DesktopMarkdownImageAuthProvider>
    ),
  },
]);
const root = document.getElementById("root");
if (!root) throw new Error("The page has no root element");
createRoot(root).render(
  <ThemeProvider>
    <LocaleProvider>
      <RouterProvider router={router} useTransitions={false} />
    </LocaleProvider>
  </ThemeProvider>,
);
