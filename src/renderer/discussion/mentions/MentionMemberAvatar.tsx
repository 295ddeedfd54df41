import { resolveDesktopAssetUrl } from "@/renderer/client/pictures/assets";
import { memberAvatarImgSrc } from "@/renderer/client/pictures/memberAvatars";
import { Avatar } from "@/renderer/kit/Avatar";
import { cn } from "@/renderer/kit/classes";

/** "AL" for Ann Lee, "张" for 张三. */
function commentAuthorInitials(label: string) {
  const [first = "", second] = label.trim().split(/\s+/);
  const isLatin = /^[a-z]/i.test(first);
  const initials = isLatin && second ? first.charAt(0) + second.charAt(0) : [...first][0];
  return initials?.toUpperCase() ?? "?";
}

interface MentionMemberAvatarProps {
  label: string;
  avatarUrl: string | null | undefined;
  className?: string;
}

/** The small face beside a name. */
export function MentionMemberAvatar({ label, avatarUrl, className }: MentionMemberAvatarProps) {
  const src = resolveDesktopAssetUrl(memberAvatarImgSrc(avatarUrl));
  return (
    <Avatar src={src} className={cn("size-4 text-[9px]/none", className)}>
      <span aria-hidden>{commentAuthorInitials(label)}</span>
    </Avatar>
  );
}
