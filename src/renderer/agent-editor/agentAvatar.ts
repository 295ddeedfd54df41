import {
  buildDicebearPreviewUrl,
  type DICEBEAR_STYLES,
  suggestSeedFromName,
} from "@/renderer/client/pictures/avatarSeeds";

/** What the avatar service draws a picture from. */
interface DicebearSelection {
  style: (typeof DICEBEAR_STYLES)[number];
  seed: string;
}

/** What becomes of an agent's avatar with the next save. */
export type AgentAvatarState =
  | { mode: "unchanged"; storedAvatarUrl: string | null }
  | ({ mode: "dicebear" } & DicebearSelection)
  | { mode: "cleared" };

export const defaultSelection = (name: string): DicebearSelection => ({
  style: "avataaars",
  seed: suggestSeedFromName(name),
});

export function avatarUrlOf(avatar: AgentAvatarState) {
  if (avatar.mode === "cleared") return null;
  if (avatar.mode === "unchanged") return avatar.storedAvatarUrl;
  return buildDicebearPreviewUrl(avatar.style, avatar.seed);
}

/** The avatar's part of what is saved: null removes it, and without the field it stays. */
export function agentAvatarStateToPayload(avatar: AgentAvatarState) {
  if (avatar.mode === "unchanged") return {};
  if (avatar.mode === "cleared") return { avatarDicebear: null };
  return { avatarDicebear: { style: avatar.style, seed: avatar.seed } };
}
