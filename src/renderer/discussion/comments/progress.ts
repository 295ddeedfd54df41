import { UnknownOutcome } from "@/renderer/client/orders";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";

/** How the latest order in a discussion stands: a comment to post, to change or to delete. */
interface Progress {
  saving: boolean;
  /** What has gone wrong, as the screen says it. */
  error: string | null;
}

const idle: Progress = { saving: false, error: null };

/** By event, since an order outlives the screen on which it was given. */
const progress = createOwnedStore<Readonly<Record<string, Progress>>>(() => ({}));

export const useProgress = (eventId: string) => progress.use((all) => all[eventId] ?? idle);

/** Stays with whoever works here now. */
export function followProgress(eventId: string) {
  const own = progress.present();
  return {
    read: () => own.get()[eventId] ?? idle,
    tell: (news: Partial<Progress>) =>
      own.set((all) => ({ ...all, [eventId]: { ...idle, ...all[eventId], ...news } })),
  };
}

/** Carries out one order at a time. What fails says so in the one line for errors. */
export async function giveOrder(eventId: string, failure: string, order: () => Promise<unknown>) {
  const { read, tell } = followProgress(eventId);
  if (read().saving) return;
  const member = memberSignal();
  tell({ saving: true, error: null });
  try {
    await order();
    tell({ saving: false });
  } catch (error) {
    const reason = error instanceof UnknownOutcome ? error.message : failure;
    tell({ saving: false, error: member.aborted ? null : reason });
  }
}
