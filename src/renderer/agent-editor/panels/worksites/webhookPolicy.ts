import { recordOrNull } from "@/renderer/client/serviceRecords";

/** What becomes of an item that comes in by a webhook. */
interface WebhookWorksitePolicy {
  /** An item that passes the filter has the agent work. */
  autoRun: boolean;
  /** Items are only noted down. */
  debugOnly: boolean;
  /** How long items of the same outside id count as one. */
  debounceWindowSeconds: number;
  ignoreKeywords: string[];
  allowedEnvironments?: string[];
  minLevel?: string;
}

const DEFAULT_DEBOUNCE_SECONDS = 300;
const LEVELS = ["debug", "info", "warning", "error", "fatal"];

const isFlag = (value: unknown) => typeof value === "boolean";
const isTexts = (value: unknown) =>
  Array.isArray(value) && value.every((entry) => typeof entry === "string");

const rules: Record<keyof WebhookWorksitePolicy, (value: unknown) => boolean> = {
  autoRun: isFlag,
  debugOnly: isFlag,
  debounceWindowSeconds: (value) =>
    Number.isInteger(value) && Number(value) >= 0 && Number(value) <= 86_400,
  ignoreKeywords: isTexts,
  allowedEnvironments: isTexts,
  minLevel: (value) => LEVELS.includes(value as string),
};

/** One field that is wrong makes the whole policy worthless. */
function parseWebhookWorksitePolicy(stored: unknown): Partial<WebhookWorksitePolicy> {
  const record = recordOrNull(stored) ?? {};
  const given = Object.entries(rules).filter(([name]) => record[name] !== undefined);
  if (!given.every(([name, isValid]) => isValid(record[name]))) return {};
  return Object.fromEntries(given.map(([name]) => [name, record[name]]));
}

export function resolveWebhookWorksitePolicy(stored: unknown): WebhookWorksitePolicy {
  return {
    autoRun: true,
    debugOnly: false,
    debounceWindowSeconds: DEFAULT_DEBOUNCE_SECONDS,
    ignoreKeywords: [],
    ...parseWebhookWorksitePolicy(stored),
  };
}

/** The seconds that somebody has typed. */
export const parseDebounce = (text: string) =>
  Number.parseInt(text, 10) || DEFAULT_DEBOUNCE_SECONDS;

export const isExternalWebhookPlatform = (platform: string) =>
  ["webhook", "sentry", "github"].includes(platform);
