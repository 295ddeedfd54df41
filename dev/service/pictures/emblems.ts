/** White line drawings on a field of 40 by 40 units. */
const glyphs = {
  antennaHead:
    '<rect x="11" y="13.5" width="18" height="14" rx="5"/><path d="M20 13.5V9.6"/><circle cx="20" cy="8.6" r="1.2"/><path d="M16.8 20.2v.6M23.2 20.2v.6"/>',
  hexHead: '<path d="M20 10.5l9 5.3v9.4l-9 5.3-9-5.3v-9.4zM16.8 20.2v.6M23.2 20.2v.6"/>',
  roundHead:
    '<circle cx="20" cy="20" r="9.5"/><path d="M16.8 18.8v.6M23.2 18.8v.6M17 24c2 1.4 4 1.4 6 0"/>',
  sheet: '<path d="M13 10.5h9l5 5v14H13zM22 10.5v5h5M16.5 21h7M16.5 25h4.5"/>',
  shield:
    '<path d="M20 10l8.5 3.2v6.6c0 5-3.8 8.3-8.5 10.2-4.7-1.9-8.5-5.2-8.5-10.2v-6.6zM16.5 19.8l2.5 2.5 4.5-4.6"/>',
  bubble: '<path d="M11.5 12.5h17v12h-8l-4.5 4v-4h-4.5zM16 18.5h8"/>',
  branch:
    '<circle cx="14.5" cy="12.5" r="2"/><circle cx="14.5" cy="27.5" r="2"/><circle cx="26" cy="15" r="2"/><path d="M14.5 14.5v11M26 17c0 4-3.5 4.5-11.5 4.5"/>',
  pin: '<path d="M20 30c5-5.6 7.5-9 7.5-12.2a7.5 7.5 0 1 0-15 0C12.5 21 15 24.4 20 30z"/><circle cx="20" cy="17.8" r="2.4"/>',
  triangle: '<path d="M20 11l9.5 17h-19zM20 17.5v5M20 25.2v.3"/>',
  wing: '<path d="M10.5 21.5l19-9-7 16-3.5-6.5zM19 22l10.5-9.5"/>',
  waves: '<path d="M10 16.5c3.3-3 6.7-3 10 0s6.7 3 10 0M10 23.5c3.3-3 6.7-3 10 0s6.7 3 10 0"/>',
} as const;

type Glyph = keyof typeof glyphs;

const heads: Glyph[] = ["antennaHead", "hexHead", "roundHead"];
const grounds = ["#2f4f94", "#9a5a34", "#2b7468", "#7a4f8c", "#8a6d1f", "#4c6a8a", "#9b4458"];

const known: Record<string, [ground: string, glyph: Glyph]> = {
  qingyu: ["#2b7468", "waves"],
  "org-init-assistant": ["#304989", "roundHead"],
  "doc-assistant": ["#8a6d1f", "sheet"],
  "sentry-sentinel": ["#5d4a86", "shield"],
  github: ["#232228", "branch"],
  notion: ["#4a4950", "sheet"],
  sentry: ["#5d4a86", "shield"],
  feishu: ["#2f6fc4", "wing"],
  atlassian: ["#2a61b1", "triangle"],
  amap: ["#2f855a", "pin"],
  wecom: ["#2f6fb0", "bubble"],
  assistant: ["#304989", "roundHead"],
  scout: ["#2b7468", "hexHead"],
  steward: ["#7a4f8c", "antennaHead"],
  reviewer: ["#9a5a34", "hexHead"],
  clouddev: ["#4c6a8a", "antennaHead"],
  diary: ["#8a6d1f", "roundHead"],
  labassistant: ["#2c7a52", "antennaHead"],
};

/** A picture for anything that is no person: known by name, or made up from a seed. */
export function drawEmblem(name: string, seed?: string): string {
  const letters = [...(seed ?? name)];
  const sum = letters.reduce((total, letter) => total * 31 + letter.charCodeAt(0), 7) >>> 0;
  const [ground, glyph] = (!seed && known[name.replace(/^connector-/, "")]) || [
    grounds[sum % grounds.length],
    heads[sum % heads.length] ?? "antennaHead",
  ];
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40"><rect width="40" height="40" fill="${ground}"/><g fill="none" stroke="#fff" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">${glyphs[glyph]}</g></svg>`;
}
