/** The styles of drawn avatars that an agent can have. */
export const DICEBEAR_STYLES = [
  "avataaars",
  "bottts",
  "lorelei",
  "pixel-art",
  "fun-emoji",
] as const;

const SEED_MAX_LEN = 64;
const DEFAULT_SEED = "agent";

export function buildDicebearPreviewUrl(
  style: (typeof DICEBEAR_STYLES)[number],
  seed: string,
  size = 128,
) {
  const query = new URLSearchParams({ seed: seed.trim(), size: String(size) });
  return `https://api.dicebear.com/7.x/${style}/png?${query}`;
}

export function randomDicebearSeed() {
  return crypto.randomUUID().slice(0, 12);
}

export function suggestSeedFromName(name: string) {
  const words = name.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
  return words.join("-").slice(0, SEED_MAX_LEN) || DEFAULT_SEED;
}

/** Seeds for a page of avatars to choose from: "agent-001", "agent-002" and so on. */
export function buildDeterministicBatchSeeds(baseSeed: string, count: number) {
  const base = baseSeed.trim() || DEFAULT_SEED;
  return Array.from({ length: count }, (_, index) => {
    const suffix = `-${(index + 1).toString(16).padStart(3, "0")}`;
    return base.slice(0, SEED_MAX_LEN - suffix.length) + suffix;
  });
}
