import type { WecomBotQrResult } from "@/bridge/cliPlugins";
import { systemFetch } from "../../network/systemNetwork";
import {
  firstText,
  isJsonObject,
  type JsonObject,
  objectOf,
  parseJsonObject,
  textOf,
} from "../json";
import { keepSecret } from "../secrets";

const WECOM_QR_TIMEOUT_MS = 5 * 60_000;
const WECOM_QR_POLL_INTERVAL_MS = 3_000;
const WECOM_QR_SOURCE = "wecom_cli_external";
const WECOM_QR_GENERATE_URL = "https://work.weixin.qq.com/ai/qc/generate";
const WECOM_QR_PAGE_URL = "https://work.weixin.qq.com/ai/qc/gen";
const WECOM_QR_QUERY_URL = "https://work.weixin.qq.com/ai/qc/query_result";

const DONE = new Set(["success", "authorized", "authorised", "completed", "complete", "done"]);

const platformCodes: Partial<Record<NodeJS.Platform, string>> = { darwin: "1", win32: "2" };

const withQuery = (url: string, query: Record<string, string>) =>
  `${url}?${new URLSearchParams(query)}`;

async function readReply(response: Response): Promise<JsonObject> {
  const reply = parseJsonObject(await response.text());
  // It is not shown, as it may hold the bot's secret.
  if (!reply) throw new Error("WeCom QR authorization returned an invalid reply");
  return reply;
}

async function startAuthorization(signal: AbortSignal): Promise<string> {
  const plat = platformCodes[process.platform] ?? "3";
  const url = withQuery(WECOM_QR_GENERATE_URL, { source: WECOM_QR_SOURCE, plat });
  const reply = await systemFetch(url, { signal }, async (response) => {
    if (!response.ok) throw new Error("WeCom QR authorization could not be started");
    return readReply(response);
  });
  const scode = textOf(objectOf(reply.data).scode);
  if (!scode.trim()) throw new Error("WeCom QR authorization returned an invalid session");
  console.info("[wecom] QR authorization session created");
  return scode;
}

/** The bot, once the user has let WeCom make it. */
async function queryBot(scode: string, signal: AbortSignal): Promise<WecomBotQrResult | null> {
  const url = withQuery(WECOM_QR_QUERY_URL, { scode });
  const reply = await systemFetch(url, { signal }, async (response) => {
    if (response.ok) return readReply(response);
    console.warn(`[wecom] QR authorization query returned HTTP ${response.status}`);
  });
  if (!reply) return null;
  const data = objectOf(reply.data);
  const status = String(data.status ?? reply.status ?? "").toLowerCase();
  console.info(`[wecom] QR authorization status: ${status || "unknown"}`);
  if (!DONE.has(status)) return null;
  const bot = [data.bot_info, data.bot, reply.bot_info].find(isJsonObject);
  const botId = firstText(bot, "botid", "bot_id", "id");
  const botSecret = firstText(bot, "secret");
  keepSecret(botSecret);
  return botId.trim() && botSecret.trim() ? { botId, botSecret } : null;
}

let latestFlow: AbortController | undefined;

/**
 * Has WeCom make a bot for the user, who scans a code on the page that is opened for it. Nobody can
 * tell when that page is closed: whoever asks again begins anew, and the flow before ends with null.
 */
export async function createWecomBotByQr(
  openPage: (url: string) => Promise<void>,
): Promise<WecomBotQrResult | null> {
  latestFlow?.abort();
  const flow = new AbortController();
  latestFlow = flow;
  const { signal } = flow;
  const limit = setTimeout(
    () => flow.abort(new Error("WeCom QR authorization timed out")),
    WECOM_QR_TIMEOUT_MS,
  );
  async function waitForBot(scode: string) {
    for (;;) {
      const bot = await queryBot(scode, signal);
      if (bot) return bot;
      await new Promise((resolve) => setTimeout(resolve, WECOM_QR_POLL_INTERVAL_MS));
      signal.throwIfAborted();
    }
  }
  try {
    const scode = await startAuthorization(signal);
    const bot = waitForBot(scode);
    const page = withQuery(WECOM_QR_PAGE_URL, { source: WECOM_QR_SOURCE, scode });
    // Some systems report the launch only when the browser ends, long after the bot is there.
    return await Promise.race([bot, openPage(page).then(() => bot)]);
  } catch (error) {
    if (latestFlow !== flow) return null;
    throw error;
  } finally {
    clearTimeout(limit);
    flow.abort();
  }
}
