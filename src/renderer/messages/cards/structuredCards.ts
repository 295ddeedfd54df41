import type { UiMessagePart } from "@/renderer/messages/chatMessage";

/** A card as the service sends it beside the text of an answer. */
export interface StructuredCard {
  cardType: string;
  /** A fence in the text and a card with the same key are one card. */
  uniqueKey: string;
  payload: object;
}

export type StructuredCardPart = Extract<UiMessagePart, { type: "data-zavik-structured-card" }>;

const isObject = (value: unknown): value is object => typeof value === "object" && value !== null;

export function isStructuredCardDataPart(part: UiMessagePart): part is StructuredCardPart {
  if (part.type !== "data-zavik-structured-card" || !isObject(part.data)) return false;
  const { cardType, uniqueKey, payload } = part.data;
  const hasKey = typeof uniqueKey === "string" && uniqueKey !== "";
  return hasKey && typeof cardType === "string" && isObject(payload);
}
