import { Settings } from "lucide-react";
import { useEffect, useState } from "react";
import { NavLink, useLocation, useNavigate } from "react-router";
import { resolveUserDisplayName, resolveUserInitial } from "@/renderer/client/displayNames";
import { resolveDesktopAssetUrl } from "@/renderer/client/pictures/assets";
import { useAuth } from "@/renderer/client/session/auth";
import { useMemberScope } from "@/renderer/client/session/memberScope";
import { SIGN_IN_BUTTON_ID } from "@/renderer/client/session/WorkspaceSignIn";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Avatar } from "@/renderer/kit/Avatar";
import { buttonVariants } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuTrigger,
} from "@/renderer/kit/DropdownMenu";
import { DropdownMenuSeparator } from "@/renderer/kit/DropdownMenuChoices";
import { givesFocusBack } from "@/renderer/kit/lostFocus";
import { Tooltip } from "@/renderer/kit/Tooltip";
import { AccountMenu } from "./AccountMenu";
import { OrganizationChoices } from "./OrganizationChoices";

/** The name and the line below it, as the foot and the menu's head show them. */
function useAccountNames() {
  const text = getDesktopShellMessages(useLocale().locale);
  const { profile, hasUser, loading } = useAuth();
  if (loading && !hasUser) return { name: "…", detail: text.loading };
  return {
    name: resolveUserDisplayName(profile, hasUser, text),
    detail: hasUser
      ? profile?.organizationName?.trim() || profile?.email || text.accountOrgFallback
      : text.accountSignIn,
  };
}

/** Leads to the sign-in screen, with the focus on its button. */
function useWayToSignIn() {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const [onTheWay, setOnTheWay] = useState(false);

  useEffect(() => {
    if (!onTheWay || pathname !== "/agent") return;
    document.getElementById(SIGN_IN_BUTTON_ID)?.focus();
    setOnTheWay(false);
  }, [onTheWay, pathname]);

  return () => {
    setOnTheWay(true);
    void navigate("/agent");
  };
}

/** The sidebar's foot: who is signed in and where, a menu for both, and the settings. */
export function AccountPanel({ expanded }: { expanded: boolean }) {
  const text = getDesktopShellMessages(useLocale().locale);
  const { profile, isSignedIn, hasUser } = useAuth();
  const { name, detail } = useAccountNames();
  const goToSignIn = useWayToSignIn();
  const scope = useMemberScope();
  const [openIn, setOpenIn] = useState<number | null>(null);

  return (
    <footer
      className={cn(
        "flex items-center gap-1 px-2 pt-1 pb-2",
        // The gear stands in one line with the icons above it.
        expanded ? "pr-2.5" : "flex-col-reverse",
      )}
    >
      <DropdownMenu
        // A switch closes it, and leaves the focus where it belongs.
        open={openIn === scope}
        onOpenChange={(open) => setOpenIn(open ? scope : null)}
        modal={false}
      >
        <DropdownMenuTrigger
          title={expanded ? undefined : `${name} · ${detail}`}
          className={cn(
            "flex h-10 min-w-0 items-center gap-2 rounded-lg pr-2 pl-1 hover:bg-foreground/4 aria-expanded:bg-foreground/7.5",
            expanded ? "flex-1" : "pr-1",
          )}
        >
          <Avatar src={hasUser ? resolveDesktopAssetUrl(profile?.avatarUrl) : null}>
            {resolveUserInitial(name)}
          </Avatar>
          <span className={expanded ? "grid min-w-0 text-left leading-4" : "sr-only"}>
            <b className="truncate font-medium">{name}</b>
            <small className="truncate text-muted-foreground text-xs/4">{detail}</small>
          </span>
        </DropdownMenuTrigger>
        <DropdownMenuContent
          side="top"
          className="w-64"
          // The way to the sign-in takes the focus along, and so does a press elsewhere.
          finalFocus={givesFocusBack}
        >
          <div className="grid px-2 pt-1.5 pb-1">
            <b className="truncate">{name}</b>
            <span className="truncate text-muted-foreground text-xs/5">
              {(isSignedIn && profile?.email) || detail}
            </span>
          </div>
          <DropdownMenuSeparator />
          {isSignedIn && <OrganizationChoices />}
          <AccountMenu onGoToSignIn={goToSignIn} />
        </DropdownMenuContent>
      </DropdownMenu>
      <Tooltip text={text.navSettings}>
        <NavLink
          to="/settings"
          aria-label={text.navSettings}
          className={cn(
            buttonVariants({ variant: "ghost", size: "icon-sm" }),
            "aria-[current=page]:bg-foreground/7.5 aria-[current=page]:text-foreground",
          )}
        >
          <Settings aria-hidden />
        </NavLink>
      </Tooltip>
    </footer>
  );
}
