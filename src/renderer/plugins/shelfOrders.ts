import { carryOut } from "@/renderer/client/orders";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";
import { act, busyKeyOf, type PluginShelfAction, type ShelfCall } from "./shelfActions";

interface Orders {
  /**
   * One mark for each action that runs; two may keep the same item busy. One that waits for the user
   * keeps nothing busy.
   */
  running: { busyKey: string; waitsForUser: boolean }[];
  /** Why the last action has failed. */
  error: unknown;
}

/**
 * To install a program or to scan a code takes minutes, in which the user goes elsewhere. Whatever
 * screen shows the shelf next tells what still runs, and what has failed meanwhile.
 */
export const shelfOrders = createOwnedStore<Orders>(() => ({ running: [], error: undefined }));

/** Whether a code is to be scanned in the browser. */
export const useAwaitedScan = () =>
  shelfOrders.use(({ running }) => running.some(({ waitsForUser }) => waitsForUser));

type Renew = (action: PluginShelfAction) => Promise<unknown>;
const screens = new Set<Renew>();

/** `renew` loads anew what an action may have changed; the action ends with that. */
export function showShelf(renew: Renew) {
  const own = shelfOrders.present();
  screens.add(renew);
  return () => {
    screens.delete(renew);
    // The user has seen it.
    own.set((orders) => ({ ...orders, error: undefined }));
  };
}

/** `onDone` gets what the action has made, at once. */
export async function runAction(action: PluginShelfAction, onDone?: (made: unknown) => void) {
  const own = shelfOrders.present();
  const ordered = memberSignal();
  let mark = { busyKey: busyKeyOf(action), waitsForUser: false };
  own.set(({ running }) => ({ running: [...running, mark], error: undefined }));

  function waitForUser(waitsForUser: boolean) {
    const before = mark;
    mark = { ...mark, waitsForUser };
    own.set((orders) => ({
      ...orders,
      running: orders.running.map((each) => (each === before ? mark : each)),
    }));
  }

  try {
    const call: ShelfCall = (request) => {
      ordered.throwIfAborted();
      return carryOut(request);
    };
    const made = await act(action, call, waitForUser);
    onDone?.(made);
  } catch (error) {
    if (!ordered.aborted) own.set((orders) => ({ ...orders, error }));
  }
  // After a failure, too: it may have been made in part, or have lost nothing but its answer.
  await Promise.all([...screens].map((renew) => renew(action)));
  own.set((orders) => ({
    ...orders,
    running: orders.running.filter((each) => each !== mark),
  }));
}
