import { memo } from "react";
import { Avatar } from "@/renderer/kit/Avatar";
import { resolveUserInitial } from "../displayNames";
import { resolveDesktopAssetUrl } from "./assets";

/** An agent or a person whose picture stands in a conversation. */
export interface AvatarSubject {
  name: string;
  avatarUrl?: string | null;
}

const sizes = {
  sm: "size-6",
  md: "size-7",
  message: "size-10 text-sm @max-[240px]:hidden @max-[330px]:size-6 @max-[330px]:text-xs",
  empty: "size-12 text-base",
};

interface DesktopAgentAvatarProps {
  subject: AvatarSubject;
  size?: keyof typeof sizes;
}

export const DesktopAgentAvatar = memo(function DesktopAgentAvatar({
  subject,
  size = "md",
}: DesktopAgentAvatarProps) {
  return (
    <Avatar src={resolveDesktopAssetUrl(subject.avatarUrl)} className={sizes[size]}>
      {resolveUserInitial(subject.name) || "?"}
    </Avatar>
  );
});
