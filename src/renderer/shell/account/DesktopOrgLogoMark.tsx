import { resolveDesktopAssetUrl } from "@/renderer/client/pictures/assets";
import { Avatar } from "@/renderer/kit/Avatar";
import { cn } from "@/renderer/kit/classes";

/** One Chinese character, or two letters: those of the first two words, or of the only one. */
export function orgInitials(name: string) {
  const chinese = /[\u4e00-\u9fff]/.exec(name);
  if (chinese) return chinese[0];
  const words = name
    .trim()
    .split(/\s+/)
    .map((word) => Array.from(word));
  const letters =
    words.length > 1 ? words.slice(0, 2).map(([first]) => first) : words[0]?.slice(0, 2);
  return letters?.join("").toUpperCase() || "?";
}

interface DesktopOrgLogoMarkProps {
  name: string;
  logoUrl: string | null;
  active?: boolean;
}

export function DesktopOrgLogoMark({ name, logoUrl, active = false }: DesktopOrgLogoMarkProps) {
  return (
    <Avatar
      src={resolveDesktopAssetUrl(logoUrl)}
      className={cn(
        "-mx-0.5 size-5 rounded-[5px] font-semibold text-2xs outline-none",
        active && "bg-foreground text-background",
      )}
    >
      {orgInitials(name)}
    </Avatar>
  );
}
