import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { isUnanswered } from "./errors";
import { DesktopHttpError, type ServiceCredentials } from "./http";
import { callService } from "./session/calls";
import { memberSignal } from "./session/memberScope";

export type Call<Reply> = (credentials: ServiceCredentials) => Promise<Reply>;

/** Nobody knows whether an order has been carried out. */
export class UnknownOutcome extends Error {
  constructor(cause: unknown) {
    super(getDesktopShellMessages(readStoredLocale()).outcomeUnknown, { cause });
  }
}

/**
 * Carries out what the user has ordered. When nobody answers, `look` tells what has become of it:
 * the result, or undefined while there is none. An order that may be given twice is its own `look`.
 */
export async function carryOut<Result>(
  order: Call<Result>,
  look: Call<Result | undefined> = async () => undefined,
  ordered = memberSignal(),
): Promise<Result> {
  let isSent = false;
  try {
    return await callService((credentials) => {
      isSent = true;
      return order(credentials);
    }, ordered);
  } catch (error) {
    if (!isSent || !isUnanswered(error)) throw error;
    const result = await callService(look, ordered).catch(() => undefined);
    ordered.throwIfAborted();
    if (result === undefined) throw new UnknownOutcome(error);
    return result;
  }
}

/** Deletes a record. One that is gone already needs no more, whoever has deleted it. */
export function carryOutDeletion(deletion: Call<unknown>, ordered?: AbortSignal) {
  async function order(credentials: ServiceCredentials) {
    try {
      await deletion(credentials);
    } catch (error) {
      if (!(error instanceof DesktopHttpError && error.status === 404)) throw error;
    }
    return true;
  }
  return carryOut(order, order, ordered);
}

/** Looks for what an order has made: that was not there before, as far as that is `known`. */
export const findMade =
  <Row extends { id: string }>(
    known: readonly Row[] | undefined,
    list: Call<Row[]>,
    isIt: (row: Row) => boolean,
  ): Call<Row | undefined> =>
  async (credentials) =>
    known &&
    (await list(credentials)).find((row) => isIt(row) && known.every(({ id }) => id !== row.id));
