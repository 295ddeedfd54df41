import { LogOut, Power, Settings } from "lucide-react";
import { Link, useNavigate } from "react-router";
import { resolveDesktopAssetUrl } from "@/renderer/client/assets";
import { useAuth } from "@/renderer/client/auth";
import { SIGN_IN_BUTTON_ID } from "@/renderer/client/WorkspaceSignIn";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Avatar } from "@/renderer/kit/Avatar";
import { buttonVariants } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/renderer/kit/DropdownMenu";
import { Tooltip } from "@/renderer/kit/Tooltip";

interface FaceProps {
  expanded: boolean;
  name: string;
  detail: string;
  picture?: string | null;
}

function Face({ expanded, name, detail, picture }: FaceProps) {
  return (
    <>
      <Avatar src={picture}>{name.slice(0, 1).toUpperCase()}</Avatar>
      {expanded && (
        <span className="grid min-w-0 text-left leading-4">
          <b className="truncate font-medium">{name}</b>
          <small className="truncate text-muted-foreground text-xs/4">{detail}</small>
        </span>
      )}
    </>
  );
}

const faceButton =
  "flex h-10 min-w-0 items-center gap-2 rounded-lg pr-2 pl-1 hover:bg-foreground/4 aria-expanded:bg-foreground/7.5";

/** The sidebar's foot: who is signed in, and the way to the settings. */
export function AccountPanel({ expanded }: { expanded: boolean }) {
  const text = getDesktopShellMessages(useLocale().locale);
  const { profile, isSignedIn, signOut } = useAuth();
  const navigate = useNavigate();

  async function goToSignIn() {
    await navigate("/agent");
    document.getElementById(SIGN_IN_BUTTON_ID)?.focus();
  }

  return (
    <footer
      className={cn("flex items-center gap-1 px-2 pt-1 pb-2", !expanded && "flex-col-reverse")}
    >
      {isSignedIn ? (
        <DropdownMenu>
          <DropdownMenuTrigger className={cn(faceButton, expanded && "flex-1")}>
            <Face
              expanded={expanded}
              name={profile?.displayName ?? profile?.email ?? text.signedInAccountFallback}
              detail={profile?.organizationName ?? profile?.email ?? text.accountOrgFallback}
              picture={resolveDesktopAssetUrl(profile?.avatarUrl)}
            />
          </DropdownMenuTrigger>
          <DropdownMenuContent side="top" className="w-64">
            <DropdownMenuItem variant="destructive" onClick={signOut}>
              <LogOut aria-hidden />
              {text.accountSignOut}
            </DropdownMenuItem>
            <DropdownMenuItem variant="destructive" onClick={() => window.api?.quit()}>
              <Power aria-hidden />
              {text.accountQuit}
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      ) : (
        <button type="button" className={cn(faceButton, expanded && "flex-1")} onClick={goToSignIn}>
          <Face expanded={expanded} name={text.guestLabel} detail={text.accountSignIn} />
        </button>
      )}
      <Tooltip text={text.navSettings}>
        <Link
          to="/settings"
          aria-label={text.navSettings}
          className={buttonVariants({ variant: "ghost", size: "icon-sm" })}
        >
          <Settings aria-hidden />
        </Link>
      </Tooltip>
    </footer>
  );
}
