const models = ["MacBook Pro", "MacBook Air", "Mac mini", "Mac Studio", "iMac"].map((model) =>
  model.replace(" ", "\\s*"),
);

/** What systems add to the owner's name: "李雷的 MacBook Pro", "Ann's iMac", "Studio MacBook Air". */
const modelSuffixes = [
  ...models.map((model) => new RegExp(`\\s*的\\s*${model}$`, "i")),
  ...models.map((model) => new RegExp(`['’]s\\s*${model}$`, "i")),
  /\s+MacBook\s+Pro$/i,
  /\s+MacBook\s+Air$/i,
];

const MAX_LENGTH = 14;

/** A computer's name, short enough for a line of chips. */
export function formatCompactDeviceName(name: string) {
  const full = name.trim();
  const own = modelSuffixes.reduce((text, suffix) => text.replace(suffix, ""), full).trim();
  const short = own || full;
  return short.length > MAX_LENGTH ? `${short.slice(0, MAX_LENGTH - 1)}…` : short;
}
