import { EventEmitter } from "node:events";

const TEN_SECONDS = 10_000;

/** Rings with the id of a computer when there may be something new for it. */
export const bell = new EventEmitter();

interface Presence {
  /** Open polls, and invocations that the computer works on. */
  busy: number;
  lastSeen: number;
}

const presences = new Map<string, Presence>();

/** A computer counts as online while it polls or works, and for ten seconds afterwards. */
export function isOnline(hostId: string | null): boolean {
  const presence = presences.get(hostId ?? "");
  if (!presence) return false;
  return presence.busy > 0 || Date.now() - presence.lastSeen < TEN_SECONDS;
}

/** The computer is there until the function returned is called. */
export function holdPresence(hostId: string): () => void {
  const presence = presences.get(hostId) ?? { busy: 0, lastSeen: 0 };
  presences.set(hostId, presence);
  presence.busy += 1;
  return () => {
    presence.busy -= 1;
    presence.lastSeen = Date.now();
  };
}

export function forgetPresences(): void {
  presences.clear();
}
