import { formatApiErrorMessage, reasonIn, refusalOf } from "@/renderer/client/errors";
import { DesktopHttpError } from "@/renderer/client/http";
import { carryOut, UnknownOutcome } from "@/renderer/client/orders";
import { recordOrNull, type ServiceRecord } from "@/renderer/client/serviceRecords";

/** What the service has answered to a card. Without an answer the status is 0. */
export interface CardReply {
  status: number;
  body: ServiceRecord;
  /** The service may have done what it was asked, but has not said so. */
  isLost?: boolean;
}

// The cards are written in Chinese, whatever the interface speaks.
const messages = { requestFailed: "请求失败", networkUnavailable: "网络错误" };
const describe = (error: unknown) => formatApiErrorMessage(error, messages);

/** Tells the status and the reasons of a failed call; a body that is no JSON is the reason. */
export function getDesktopHttpFailure(error: unknown): CardReply {
  if (!(error instanceof DesktopHttpError)) return { status: 0, body: { error: describe(error) } };
  const { status, bodyText } = error;
  const text = bodyText.trim();
  return {
    status,
    body: refusalOf(error) ?? (text ? { error: describe(new Error(text)) } : {}),
  };
}

/** Makes a card's call as the signed-in user. A failure is an answer like any other. */
export async function callForCard(call: () => Promise<unknown>): Promise<CardReply> {
  try {
    const reply = await carryOut(call);
    return { status: 200, body: recordOrNull(reply) ?? {} };
  } catch (error) {
    const isUnknown = error instanceof UnknownOutcome;
    // Whoever works elsewhere by now hears no answer.
    const isLost = isUnknown || (error as Error).name === "AbortError";
    return { ...getDesktopHttpFailure(isUnknown ? error.cause : error), isLost };
  }
}

export const isSuccess = ({ status }: CardReply) => status >= 200 && status < 300;

/** Why the service has refused, in its own words; empty where it gives no reason. */
export const reasonOf = ({ body }: CardReply) => reasonIn(body);

let madeKeys = 0;

/**
 * Names an action of a card, so that the service carries it out once however often it is tried:
 * a card keeps the key of each of its actions.
 */
export function generateIdempotencyKey() {
  madeKeys += 1;
  const random = Math.random().toString(36).slice(2, 10);
  return `idk-${Date.now()}-${random}-${madeKeys.toString(36)}`;
}
