import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { isUnanswered } from "./errors";
import { DesktopHttpError } from "./http";
import { stageOf } from "./session/calls";
import { memberSignal } from "./session/memberScope";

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
  order: () => Promise<Result>,
  look: () => Promise<Result | undefined> = async () => undefined,
  ordered = memberSignal(),
): Promise<Result> {
  ordered.throwIfAborted();
  try {
    return await order();
  } catch (error) {
    const mayBeDone = stageOf(error) !== "unsent" && isUnanswered(error);
    if (ordered.aborted || !mayBeDone) throw error;
    const result = await look().catch(() => undefined);
    ordered.throwIfAborted();
    if (result === undefined) throw new UnknownOutcome(error);
    return result;
  }
}

/** Deletes a record. One that is gone already needs no more, whoever has deleted it. */
export function carryOutDeletion(deletion: () => Promise<unknown>, ordered?: AbortSignal) {
  async function order() {
    try {
      await deletion();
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
    list: () => Promise<Row[]>,
    isIt: (row: Row) => boolean,
  ) =>
  async () =>
    known && (await list()).find((row) => isIt(row) && known.every(({ id }) => id !== row.id));
