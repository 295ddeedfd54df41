import { Bot, User } from "lucide-react";
import type { FeedComment } from "@/renderer/client/events/eventComments";
import { agentAvatarImageFit, resolveDesktopAssetUrl } from "@/renderer/client/pictures/assets";
import { memberAvatarImgSrc } from "@/renderer/client/pictures/memberAvatars";
import { Avatar } from "@/renderer/kit/Avatar";
import { cn } from "@/renderer/kit/classes";

/** Whoever has written a comment. One without a person came from a program. */
interface FeedPublisher {
  kind: "user" | "worker" | "service";
  imageUrl: string | null;
  fullLabel: string;
}

export function commentFeedPublisher(comment: FeedComment): FeedPublisher {
  const { isAgentComment, userId, authorLabel, authorAvatarUrl } = comment;
  if (isAgentComment) {
    return { kind: "worker", imageUrl: authorAvatarUrl, fullLabel: authorLabel.trim() };
  }
  const fullLabel = authorLabel.trim() || "成员";
  if (!userId) return { kind: "service", imageUrl: null, fullLabel };
  return { kind: "user", imageUrl: authorAvatarUrl, fullLabel };
}

export function TimelinePublisherAvatar({ publisher }: { publisher: FeedPublisher }) {
  const { kind, imageUrl, fullLabel } = publisher;
  const Glyph = kind === "service" ? Bot : User;
  return (
    <span
      role="img"
      title={fullLabel || undefined}
      aria-label={fullLabel || "发布者"}
      className="relative z-1 shrink-0"
    >
      <Avatar
        src={resolveDesktopAssetUrl(memberAvatarImgSrc(imageUrl))}
        className={cn(
          "size-8",
          agentAvatarImageFit(imageUrl) === "contain" && "[&>img]:object-contain",
        )}
      >
        <Glyph />
      </Avatar>
    </span>
  );
}
