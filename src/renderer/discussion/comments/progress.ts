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
