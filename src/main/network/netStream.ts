import { setTimeout as wait } from "node:timers/promises";
import { operations } from "@/bridge/contract";
import type { NetFetchRequest, NetStreamNews } from "@/bridge/netFetch";
import { sendToPage } from "../bridge";
import { exchange, piecesOf } from "./netFetch";

/** What the page reads while it arrives. */
const streams = new Map<string, AbortController>();

/** What comes sooner after a piece is passed on in one, since each costs the page time to take it. */
const TOGETHER_MS = 20;

/** How often the page hears how much has gone out. */
const SENT_MS = 200;

/**
 * Sends a request for the page and passes the reply on as it comes. The page's own requests would
 * share six connections, and Chromium sends an order twice whose connection breaks.
 */
export async function openStream({ id, request }: { id: string; request: NetFetchRequest }) {
  const stream = new AbortController();
  streams.set(id, stream);
  const tell = (news: NetStreamNews) => sendToPage(operations.netStream.onNews, { id, news });
  let sent = 0;
  let telling: NodeJS.Timeout | undefined;
  function tellSent() {
    telling = undefined;
    tell({ type: "sent", share: sent });
  }
  function noteSent(share: number) {
    sent = share;
    telling ??= setTimeout(tellSent, SENT_MS);
  }
  async function passOn(reply: Response, silence: NodeJS.Timeout) {
    const { status, headers } = reply;
    // An agent at work may say nothing for long.
    if (!request.limitMs) clearTimeout(silence);
    tell({ type: "reply", status, headers: Object.fromEntries(headers) });
    const arrived: Uint8Array[] = [];
    let passing: Promise<void> | undefined;
    async function pass() {
      while (arrived.length > 0) {
        tell({ type: "piece", bytes: new Uint8Array(Buffer.concat(arrived.splice(0))) });
        await wait(TOGETHER_MS);
      }
      passing = undefined;
    }
    try {
      for await (const bytes of piecesOf(reply, silence)) {
        arrived.push(bytes);
        passing ??= pass();
      }
    } finally {
      await passing;
    }
  }
  try {
    await exchange(request, stream.signal, passOn, noteSent);
    tell({ type: "end" });
  } catch (error) {
    tell({ type: "end", error: error instanceof Error ? error.message : String(error) });
  } finally {
    clearTimeout(telling);
    streams.delete(id);
  }
}

export function closeStream(id: string) {
  streams.get(id)?.abort();
}

/** A page that is loaded anew hears nothing of the one before. */
export function closeStreams() {
  for (const stream of streams.values()) stream.abort();
}
