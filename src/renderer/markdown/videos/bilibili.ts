import { codeOfLines } from "@/renderer/kit/fences";

/** The id of a video of the platform. */
const BILIBILI_BV_PATTERN = "BV[0-9A-Za-z]{10}";
const ID = new RegExp(`^${BILIBILI_BV_PATTERN}$`);
const PLAYER = "player.bilibili.com/player.html";

export const DEFAULT_VIDEO_LABEL = "B站视频";

function isValidBilibiliBv(text: string) {
  return ID.test(text.trim());
}

const WRITTEN_IDS = [
  new RegExp(`(?:https?:)?//(?:www\\.)?bilibili\\.com/video/(${BILIBILI_BV_PATTERN})`, "i"),
  new RegExp(
    `(?:https?:)?//${PLAYER.replaceAll(".", "\\.")}\\?[^"'\\s]*?bvid=(${BILIBILI_BV_PATTERN})`,
    "i",
  ),
];

/** Finds the id in what somebody pastes: an id, the address of a video or the code of its player. */
export function parseBilibiliBv(input: string) {
  const text = input.trim();
  if (isValidBilibiliBv(text)) return text;
  for (const address of WRITTEN_IDS) {
    const id = address.exec(text)?.[1];
    if (id) return id;
  }
  const id = new RegExp(BILIBILI_BV_PATTERN, "i").exec(text)?.[0];
  return id && isValidBilibiliBv(id) ? id : null;
}

/** A video as it stands in a text, on a line of its own. */
export function formatBilibiliToken(label: string, id: string) {
  const words = label.replace(/[[\]]/g, "").replace(/\s+/g, " ").trim();
  return `@[${words || DEFAULT_VIDEO_LABEL}](bilibili:${id})`;
}

export function buildBilibiliPlayerSrc(id: string) {
  if (!isValidBilibiliBv(id)) return null;
  const query = new URLSearchParams({ bvid: id.trim(), high_quality: "1", danmaku: "0" });
  return `https://${PLAYER}?${query}`;
}

const TOKEN_LINE = new RegExp(`^@\\[([^\\]]+)\\]\\(bilibili:(${BILIBILI_BV_PATTERN})\\)\\s*$`);
const ENTITIES: Record<string, string> = { "&": "&amp;", '"': "&quot;", "<": "&lt;", ">": "&gt;" };

/** Makes a block of every line that holds a video and nothing else. */
export function preprocessBilibiliEmbedMarkdown(markdown: string) {
  const lines = markdown.split("\n");
  const codes = codeOfLines(lines);
  const embed = (line: string, index: number) => {
    const [, label, id] = (codes[index] === null && TOKEN_LINE.exec(line)) || [];
    if (!label) return line;
    const title = label.replace(/[&"<>]/g, (character) => ENTITIES[character] ?? "");
    return `\n<div data-bilibili-embed="true" data-bvid="${id}" data-label="${title}"></div>\n`;
  };
  return lines.map(embed).join("\n");
}
