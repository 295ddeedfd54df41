import { faApple, faLinux, faWindows } from "@fortawesome/free-brands-svg-icons";
import { Laptop } from "lucide-react";

const platforms = {
  darwin: { label: "macOS", mark: faApple, aliases: ["darwin", "macos", "mac", "osx"] },
  win32: { label: "Windows", mark: faWindows, aliases: ["win32", "windows", "win", "win64"] },
  linux: { label: "Linux", mark: faLinux, aliases: ["linux"] },
};

type HostPlatform = keyof typeof platforms;

function normalizeHostPlatform(platform: string | null | undefined): HostPlatform | null {
  const name = platform?.trim().toLowerCase() ?? "";
  const known = Object.keys(platforms) as HostPlatform[];
  return known.find((key) => platforms[key].aliases.includes(name)) ?? null;
}

export function hostPlatformLabel(platform: string | null | undefined) {
  const known = normalizeHostPlatform(platform);
  return known && platforms[known].label;
}

/** The mark of a computer's operating system, or a laptop for one that is not known. */
export function HostPlatformIcon({ platform }: { platform: string | null | undefined }) {
  const known = normalizeHostPlatform(platform);
  if (!known) return <Laptop aria-hidden className="size-3.5" />;
  const [width, height, , , path] = platforms[known].mark.icon;
  return (
    <svg
      viewBox={`0 0 ${width} ${height}`}
      aria-hidden
      focusable={false}
      className="size-3.5 shrink-0 fill-current"
    >
      <path d={[path].flat().join(" ")} />
    </svg>
  );
}
