import { resolveUserInitial } from "@/renderer/client/displayNames";
import { agentAvatarImageFit, resolveDesktopAssetUrl } from "@/renderer/client/pictures/assets";
import { Avatar } from "@/renderer/kit/Avatar";
import { cn } from "@/renderer/kit/classes";

interface AgentPictureProps {
  name: string;
  src: string | null;
  className?: string;
}

/** Photographs fill the circle, drawn signs stand in it. */
export function AgentPicture({ name, src, className }: AgentPictureProps) {
  const fit = agentAvatarImageFit(src) === "contain" && "[&>img]:object-contain";
  return (
    <Avatar src={resolveDesktopAssetUrl(src)} className={cn(className, fit)}>
      {resolveUserInitial(name)}
    </Avatar>
  );
}
