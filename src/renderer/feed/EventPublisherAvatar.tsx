import { Bot } from "lucide-react";
import type { FeedEventSummary } from "@/renderer/client/events/feedEvents";
import { agentAvatarImageFit, resolveDesktopAssetUrl } from "@/renderer/client/pictures/assets";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { Avatar } from "@/renderer/kit/Avatar";
import { alpha } from "@/renderer/kit/alpha";
import { cn } from "@/renderer/kit/classes";
import { Bead } from "@/renderer/kit/Status";

/** Who has published an event, with the agent that did it for them, in the project's ring. */
export function EventPublisherAvatar({ event }: { event: FeedEventSummary }) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const { publisherHumanAvatarUrl, publisherAgentAvatarUrl, publisherInitials } = event;
  const accentColor = event.projectAccentColor?.trim();
  const agent = publisherHumanAvatarUrl && publisherAgentAvatarUrl;
  return (
    <span
      className="relative size-9 shrink-0 rounded-full outline-offset-2"
      style={accentColor ? { outline: `1px solid ${alpha(accentColor, 0.35)}` } : undefined}
    >
      <Avatar src={resolveDesktopAssetUrl(event.publisherAvatarUrl)} className="size-9 text-sm">
        {publisherInitials.trim().slice(0, 2)}
      </Avatar>
      {agent && (
        <Avatar
          src={resolveDesktopAssetUrl(agent)}
          className={cn(
            "-right-0.5 -bottom-0.5 absolute size-4 ring-2 ring-background",
            agentAvatarImageFit(agent) === "contain" && "[&>img]:object-contain",
          )}
        >
          <Bot className="size-3 stroke-2" />
        </Avatar>
      )}
      {event.isUnread && (
        <Bead
          state="unread"
          role="status"
          // A state, and no news: screen readers would tell it for each event as the feed comes.
          aria-live="off"
          aria-label={text.feedUnreadBadge}
          title={text.feedUnreadBadge}
          className="-top-px -right-px absolute size-2.25 ring-2 ring-background"
        />
      )}
    </span>
  );
}
