import { zavikConfig } from "@/bridge/serviceAddresses";
import { BUILTIN_AGENT_ICONS_DIR } from "./builtinAgents";

const ownIcons = import.meta.glob<string>("./agentIcons/*.svg", {
  eager: true,
  import: "default",
});

/** The interface brings the icons of well-known agents along, whatever type their names end in. */
function findOwnIcon(path: string) {
  if (!path.startsWith(`${BUILTIN_AGENT_ICONS_DIR}/`)) return undefined;
  const name = path.slice(BUILTIN_AGENT_ICONS_DIR.length + 1).replace(/\.\w+$/, "");
  return ownIcons[`./agentIcons/${name}.svg`];
}

/**
 * The address to load a picture from that the service names by its path: an avatar, a logo or an
 * icon.
 */
export function resolveDesktopAssetUrl(address: string | null | undefined) {
  const written = address?.trim();
  if (!written || !URL.canParse(written, zavikConfig.webBaseUrl)) return null;
  const { protocol, href, pathname } = new URL(written, zavikConfig.webBaseUrl);
  // Windows would sign in to a file server that a colleague has named, and a drawing of theirs may
  // keep the page busy for ever.
  if (protocol === "file:" || /^data:[^,]*svg/i.test(href)) return null;
  return findOwnIcon(pathname) ?? href;
}

/** Drawn pictures show whole in an agent's round frame; photographs fill it. */
export function agentAvatarImageFit(address: string | null | undefined) {
  const picture = address?.trim().toLowerCase() ?? "";
  const isDrawn = picture.endsWith(".svg") || picture.includes(`${BUILTIN_AGENT_ICONS_DIR}/`);
  return isDrawn ? "contain" : "cover";
}
