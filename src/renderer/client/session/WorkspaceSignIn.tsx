import { useState } from "react";
import { useNavigate, useSearchParams } from "react-router";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { BrandMark } from "@/renderer/kit/BrandMark";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { SpokenStatus, Waiting } from "@/renderer/kit/Status";
import { WorkspacePage } from "@/renderer/kit/WorkspacePage";
import { formatApiError } from "../errors";
import { WebLink } from "../links/WebLink";
import { useAuth } from "./auth";
import { completeBrowserLogin } from "./signIn";

/** The account panel puts the focus on this button. */
export const SIGN_IN_BUTTON_ID = "desktop-workspace-signin-cta";

type LoginState = "idle" | "waiting";

function workspaceSignInChrome(loginState: LoginState, expired: boolean, error: string | null) {
  const idle = loginState === "idle";
  return {
    showExpiredNotice: expired && idle && !error,
    showOnboarding: idle,
    buttonKind: idle ? ("login" as const) : ("waiting" as const),
  };
}

/** Stands in the agent screen for as long as nobody is signed in. */
export function WorkspaceSignIn() {
  const { locale } = useLocale();
  const text = getDesktopShellMessages(locale);
  const { loading, error: sessionError, refresh } = useAuth();
  const [searchParams] = useSearchParams();
  const navigate = useNavigate();
  const [loginState, setLoginState] = useState<LoginState>("idle");
  const [error, setError] = useState<string | null>(null);
  const expired = searchParams.get("expired") === "1";
  const chrome = workspaceSignInChrome(loginState, expired, error);
  const isWaiting = chrome.buttonKind === "waiting";

  async function handleBrowserLogin() {
    setLoginState("waiting");
    setError(null);
    // Not later: the chats that come with the sign-in put the open one into the address.
    void navigate("/agent", { replace: true });
    try {
      await completeBrowserLogin();
    } catch (failure) {
      setError(formatApiError(failure));
      setLoginState("idle");
    }
  }

  if (loading) {
    return (
      <WorkspacePage variant="full" fill>
        <Waiting className="m-auto">{text.loading}</Waiting>
      </WorkspacePage>
    );
  }
  return (
    <WorkspacePage variant="full" fill className="overflow-y-auto">
      {/* The thread runs from edge to edge, and would else make the page scroll. */}
      <div className="flex min-h-full shrink-0 overflow-clip px-6">
        <section className="relative m-auto w-full max-w-150 pl-9.5">
          <div
            aria-hidden
            className="-top-[100vh] -bottom-[100vh] pointer-events-none absolute left-[10.5px] w-px bg-[linear-gradient(transparent_28%,var(--border-strong)_46%,var(--border-strong)_54%,transparent_72%)]"
          />
          <div className="-ml-9.5 relative flex items-center gap-4">
            <BrandMark />
            <b>Zavik Feed</b>
          </div>
          <h1 className="mt-7 text-greeting tracking-[-0.015em]">{text.loginTitle}</h1>
          <p className="mt-1.5 text-muted-foreground text-sm">{text.loginSubtitle}</p>
          {/* Keeps its line, so that no notice moves the button that brought it. */}
          <div className="mt-2.5 min-h-6">
            {chrome.showExpiredNotice && !sessionError && (
              <SpokenStatus className="text-warning">{text.loginExpiredNotice}</SpokenStatus>
            )}
            {error && (
              <p role="alert" className="text-destructive">
                {error}
              </p>
            )}
            {!error && Boolean(sessionError) && (
              <p role="alert" className="flex items-center gap-2 text-destructive">
                {formatApiError(sessionError)}
                <Button variant="outline" size="xs" onClick={refresh}>
                  {text.refresh}
                </Button>
              </p>
            )}
          </div>
          <div className="mt-2.5 flex h-14 items-center gap-2 rounded-xl border border-input bg-background pr-2.25 pl-4 shadow-card">
            <span className="min-w-0 flex-1 truncate text-muted-foreground text-sm">
              {text.loginComposerHint}
            </span>
            <Button
              id={SIGN_IN_BUTTON_ID}
              className="min-w-0 shrink"
              // A double click opens one page.
              onClick={({ detail }) => detail < 2 && handleBrowserLogin()}
            >
              <span className="grid min-w-0 leading-normal *:truncate *:[grid-area:1/1]">
                <span className={cn(isWaiting && "invisible")}>{text.loginBrowserCta}</span>
                <span className={cn(!isWaiting && "invisible")}>{text.loginWaiting}</span>
              </span>
            </Button>
          </div>
          {/* Keeps its room, so that nothing moves under the pointer that pressed the button. */}
          <footer className="mt-5 grid text-muted-foreground *:[grid-area:1/1]">
            <div className={cn(!chrome.showOnboarding && "invisible")}>
              <p>{text.loginOnboardingHint}</p>
              <WebLink href="/redeem" className="text-link hover:underline">
                {text.loginRedeemLink}
              </WebLink>
              <span aria-hidden className="mx-2 text-faint">
                ·
              </span>
              <WebLink href="/apply" className="text-link hover:underline">
                {text.loginApplyLink}
              </WebLink>
            </div>
            {isWaiting && <SpokenStatus>{text.loginAgain}</SpokenStatus>}
          </footer>
        </section>
      </div>
    </WorkspacePage>
  );
}
