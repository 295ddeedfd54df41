import { Bell } from "lucide-react";
import { useNavigate } from "react-router";
import type { NotificationItem } from "@/renderer/client/notifications";
import { useAuth } from "@/renderer/client/session/auth";
import { useLocale } from "@/renderer/i18n/locale";
import { getNotificationUiMessages } from "@/renderer/i18n/notifications";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/renderer/kit/DropdownMenu";
import { formatFeedRelativeTime } from "@/renderer/kit/dates";
import { IconButton } from "@/renderer/kit/IconButton";
import { Bead, Waiting } from "@/renderer/kit/Status";
import { useNotificationInbox } from "./notificationInbox";
import { openNotificationTarget } from "./notificationTargets";
import { useSystemNotices } from "./systemNotices";

function Entry({ item, onOpen }: { item: NotificationItem; onOpen(): void }) {
  const { locale } = useLocale();
  const unread = !item.readAt;
  return (
    <DropdownMenuItem data-unread={unread} onClick={onOpen} className="items-start gap-2.5 py-1.5">
      <Bead
        state="unread"
        role="img"
        aria-label={getDesktopPagesMessages(locale).feedUnreadBadge}
        className={unread ? "mt-1.5" : "invisible mt-1.5"}
      />
      <span className="grid min-w-0">
        <span className={unread ? "line-clamp-2 font-medium" : "line-clamp-2"}>{item.summary}</span>
        <time dateTime={item.createdAt} className="text-muted-foreground text-xs">
          {formatFeedRelativeTime(item.createdAt, locale)}
        </time>
      </span>
    </DropdownMenuItem>
  );
}

/** The bell in the title bar, for whoever is signed in. */
export function NotificationInboxButton() {
  const { locale } = useLocale();
  const text = getNotificationUiMessages(locale);
  const pagesText = getDesktopPagesMessages(locale);
  const { isSignedIn } = useAuth();
  const { list, failed, refresh, markRead, markAllRead } = useNotificationInbox();
  useSystemNotices(list);
  const navigate = useNavigate();
  if (!isSignedIn) return null;

  const { items, unreadCount } = list ?? { items: [], unreadCount: 0 };
  const count = unreadCount > 99 ? "99+" : unreadCount;
  function open({ id, readAt, href }: NotificationItem) {
    if (!readAt) void markRead(id);
    void openNotificationTarget(href, navigate);
  }

  return (
    <DropdownMenu
      modal={false}
      onOpenChange={(opened) => {
        if (opened) void refresh();
      }}
    >
      <DropdownMenuTrigger
        aria-description={
          unreadCount > 0
            ? formatDesktopPagesMessage(pagesText.feedUnreadCount, { n: unreadCount })
            : undefined
        }
        render={
          <IconButton
            label={text.inboxTitle}
            aria-label={`${text.inboxTitle} ${unreadCount > 0 ? count : ""}`}
            className="relative"
          />
        }
      >
        <Bell aria-hidden />
        {unreadCount > 0 && (
          <span className="absolute top-[3px] left-4 min-w-3.5 rounded-full bg-bead-unread px-[3px] text-center font-semibold text-3xs/3.5 text-bead-foreground ring-2 ring-window">
            {count}
          </span>
        )}
      </DropdownMenuTrigger>
      <DropdownMenuContent
        align="end"
        aria-label={text.inboxTitle}
        className="flex max-h-[min(var(--available-height),34rem)] w-80 scroll-pt-9 flex-col *:shrink-0"
      >
        {failed && (
          <div role="alert" className="flex items-center justify-between pl-2 text-destructive">
            {text.loadFailed}
            <DropdownMenuItem
              closeOnClick={false}
              onClick={refresh}
              className="min-h-6 w-auto text-link text-xs"
            >
              {getDesktopShellMessages(locale).refresh}
            </DropdownMenuItem>
          </div>
        )}
        {items.map((item) => (
          <Entry key={item.id} item={item} onOpen={() => open(item)} />
        ))}
        {!failed && !list && <Waiting className="px-2 py-6 text-center">{text.loading}</Waiting>}
        {!failed && list?.items.length === 0 && (
          <p className="px-2 py-6 text-center text-muted-foreground">{text.empty}</p>
        )}
        {/* Seen first, but the last to be chosen: a second Enter on the bell must not end up here. */}
        <div className="-top-1 -mt-1 sticky order-first z-1 flex h-8.5 items-center justify-between gap-2 bg-popover pt-1 pl-2">
          <b>{text.inboxTitle}</b>
          {unreadCount > 0 && (
            <DropdownMenuItem
              closeOnClick={false}
              onClick={markAllRead}
              className="min-h-6 w-auto text-link text-xs"
            >
              {text.markAllRead}
            </DropdownMenuItem>
          )}
        </div>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
