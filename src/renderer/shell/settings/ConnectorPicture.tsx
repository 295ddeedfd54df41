import { codingAgentOf } from "@/renderer/client/agents/codingAgents";
import { resolveUserInitial } from "@/renderer/client/displayNames";
import { resolveDesktopAssetUrl } from "@/renderer/client/pictures/assets";
import { Avatar } from "@/renderer/kit/Avatar";
import { Bead } from "@/renderer/kit/Status";

interface ConnectorPictureProps {
  name: string;
  avatarUrl?: string | null;
  provider?: string;
  online?: boolean;
}

/** The picture that the user has chosen, or else the coding agent's own. */
export function ConnectorPicture({ name, avatarUrl, provider, online }: ConnectorPictureProps) {
  const address = avatarUrl?.trim() || codingAgentOf(provider)?.icon;
  return (
    <span className="relative shrink-0">
      <Avatar src={resolveDesktopAssetUrl(address)}>{resolveUserInitial(name) || "?"}</Avatar>
      {online && (
        <Bead state="online" className="-right-px absolute bottom-0 ring-2 ring-background" />
      )}
    </span>
  );
}
