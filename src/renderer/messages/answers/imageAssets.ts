import { decodeOrKeep } from "@/renderer/client/links/localPaths";
import {
  parseRecord,
  recordOrNull,
  recordsOf,
  trimmedText,
} from "@/renderer/client/serviceRecords";
import type { StructuredCardPart } from "@/renderer/messages/cards/structuredCards";
import { type ToolPart, toolNameOf } from "@/renderer/messages/chatMessage";

/** A picture that an agent has made, or is about to. */
export interface AgentImageAsset {
  id: string;
  status: "ready" | "queued" | "generating" | "failed";
  prompt: string;
  modelName: string;
  /** A path of the service, which gives the picture to signed-in users. */
  mediaUrl: string;
  width: number;
  height: number;
  error?: string;
}

const MARKDOWN_IMAGE = /!\[(?:(?!!\[)[^\]])*\]\(\s*([^\s()]+)\s*\)/g;
const IMAGE_FILE =
  /^(?:https?:\/\/[^/]*)?\/(?:api\/chat\/attachments|api\/images|v1\/media\/image-assets)\/([^/?#]+)\/file(?:[?#]|$)/i;

export const isImageGenerationTool = (tool: ToolPart) =>
  toolNameOf(tool).split("__").at(-1) === "generate_image";

/** What the call says about the pictures that it makes: they may not say it themselves. */
function imageGenerationContext(tool: ToolPart | undefined) {
  const input = recordOrNull(tool?.input);
  const generation = recordOrNull(parseRecord(tool?.output)?.generation);
  return {
    prompt: trimmedText(input?.prompt) || trimmedText(generation?.prompt),
    modelName: trimmedText(generation?.modelName),
    modelId: trimmedText(input?.modelId) || trimmedText(generation?.modelId),
  };
}

/** The proportions of the picture to come, as the style sheet takes them. */
export function imageGenerationAspectRatio(tool: ToolPart) {
  const { aspectRatio, size } = recordOrNull(tool.input) ?? {};
  const [, width, height] = /^(\d+)\s*[:x]\s*(\d+)$/.exec(String(aspectRatio || size)) ?? [];
  return width && height ? `${width} / ${height}` : "1 / 1";
}

function statusOf(value: unknown): AgentImageAsset["status"] {
  return value === "failed" || value === "queued" || value === "generating" ? value : "ready";
}

/** The pictures of an answer's cards, each once. */
export function imageAssetsOf(cards: StructuredCardPart[], tool: ToolPart | undefined) {
  const assets = new Map<string, AgentImageAsset>();
  for (const { data } of cards) {
    const card = recordOrNull(data.payload);
    if (data.cardType !== "zavik-image-asset" || !card) continue;
    const known = imageGenerationContext(tool);
    for (const source of recordsOf(card.assets)) {
      const told = (name: "prompt" | "modelName" | "modelId") =>
        trimmedText(source[name]) || trimmedText(card[name]) || known[name];
      const id = trimmedText(source.id);
      if (!id || assets.has(id)) continue;
      const modelId = told("modelId").replace(/^unknown$/, "");
      const unnamed = source.source === "uploaded" ? "上传图片" : "模型未记录";
      assets.set(id, {
        id,
        status: statusOf(source.status),
        prompt: told("prompt") || "生成图片",
        // Without the provider, as in "studio/image-pro".
        modelName: (told("modelName") || modelId || unnamed).replace(/^[\w.-]+\//, ""),
        mediaUrl: `/api/images/${encodeURIComponent(id)}/file`,
        width: Number(source.width) || 1024,
        height: Number(source.height) || 1024,
        error: trimmedText(source.error) || undefined,
      });
    }
  }
  return [...assets.values()];
}

/** Leaves out of a text the pictures that are drawn beside it. */
export function stripRenderedImageAssetMarkdown(text: string, assets: AgentImageAsset[]) {
  if (assets.length === 0) return text;
  return text.replace(MARKDOWN_IMAGE, (image, address: string) => {
    const id = decodeOrKeep(IMAGE_FILE.exec(address)?.[1] ?? "");
    return assets.some((asset) => asset.id === id) ? "" : image;
  });
}
