// Folders of the service's public storage. An absolute address holds one somewhere in its path.
const STORED = /(member-avatars|agent-avatars|org-logos|model-endpoint-icons|help)\//;

function isMemberAvatar(address: string) {
  if (address.startsWith("/")) return /^\/+member-avatars\//.test(address);
  if (!URL.canParse(address)) return false;
  return STORED.exec(new URL(address).pathname)?.[1] === "member-avatars";
}

/**
 * The address to load a person's picture from. Pictures in the service's storage get one that
 * changes only with the picture, so that they can be kept; signed addresses must stay as they are.
 */
export function memberAvatarImgSrc(avatarUrl: string | null | undefined) {
  const address = avatarUrl?.trim();
  if (!address) return null;
  const isSigned = /\bExpires=\d+/i.test(address) && /\bSignature=/i.test(address);
  const [file = ""] = address.split("?", 1);
  if (isSigned || !isMemberAvatar(file)) return address;
  return /\/[a-z0-9]+-\d+\.[a-z]+$/i.test(file) ? file : `${file}?v=1`;
}
