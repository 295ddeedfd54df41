import { readStoredLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { isUnanswered } from "./errors";
import { readNow, startPatience } from "./patience";
import { stageOf } from "./session/calls";
import { memberSignal } from "./session/memberScope";
import { createOwnedStore } from "./session/ownedStore";

/** Nobody knows whether an order has been carried out. */
export class UnknownOutcome extends Error {
  constructor(cause: unknown) {
    super(getDesktopShellMessages(readStoredLocale()).outcomeUnknown, { cause });
  }
}

/** What has become of an order that ended so. One that is done has only lost whoever gave it. */
export function outcomeOf(error: unknown) {
  const stage = stageOf(error);
  if (stage === "done") return "done";
  return stage === "unsent" || !isUnanswered(error) ? "failed" : "unknown";
}

/**
 * Carries out what the user has ordered. When nobody answers, `look` tells the result, and fails
 * while there is none. An order that may be given twice is its own `look`.
 */
export async function carryOut<Result>(
  order: () => Promise<Result>,
  look?: () => Promise<Result>,
): Promise<Result> {
  const member = memberSignal();
  const hasTime = startPatience();
  try {
    return await order();
  } catch (error) {
    const isKnown = error instanceof UnknownOutcome || outcomeOf(error) !== "unknown";
    if (member.aborted || isKnown) throw error;
    const unknown = new UnknownOutcome(error);
    if (!look || !hasTime()) throw unknown;
    return look().catch(() => {
      member.throwIfAborted();
      throw unknown;
    });
  }
}

interface Making<Row extends { id: string }, Made> {
  /** Names what is to be made, with all that it says. */
  what: string;
  make(): Promise<Made>;
  /** Where it stands then, and what was `known` to stand there before. */
  list(): Promise<Row[]>;
  known?: readonly Row[];
  isIt(row: Row): boolean;
}

/** What was known before each making that nobody has answered yet. */
const unanswered = createOwnedStore<Record<string, readonly { id: string }[]>>(() => ({}));

/** How long the same order counts as another try. Later, the user may want the same once more. */
const TRY_AGAIN_MS = 600_000;

/**
 * Makes something that is not to be there twice, however often it is ordered. When nobody answers,
 * it is looked for among what was not there before: at once, or else before the next try.
 */
export async function makeOnce<Row extends { id: string }, Made = Row>(making: Making<Row, Made>) {
  const { what, make, list, isIt } = making;
  const own = unanswered.present();
  const member = memberSignal();
  const before = own.get()[what];
  const known = before ?? making.known ?? (await readNow(list).catch(() => undefined));
  const find = async () =>
    (await list()).find((row) => isIt(row) && known?.every(({ id }) => id !== row.id));

  async function look() {
    const made = await find();
    if (!made) throw new Error("It has not been made yet");
    return made;
  }

  const found = before && (await find());
  // Whoever works here by now has not ordered it.
  member.throwIfAborted();
  const forget = () => own.set(({ [what]: _, ...others }) => others);
  if (known) own.set((all) => ({ ...all, [what]: known }));
  try {
    const made = found ?? (await carryOut<Row | Made>(make, look));
    forget();
    return made;
  } catch (error) {
    if (error instanceof UnknownOutcome) setTimeout(forget, TRY_AGAIN_MS);
    else forget();
    throw error;
  }
}
