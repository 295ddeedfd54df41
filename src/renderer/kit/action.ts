import { useState } from "react";
import { createStore } from "./store";

/**
 * Something that the user orders by a button: whether it still runs, and why the last run has
 * failed. In a list each order names its row, so that the others stay at hand.
 */
export function useAction<Row = void>() {
  const [running] = useState(() => createStore<readonly Row[]>([]));
  const [error, setError] = useState<unknown>();

  /** Answers whether it has worked. What runs already is not ordered twice. */
  async function run(action: () => Promise<unknown>, row: Row) {
    if (running.get().includes(row)) return false;
    setError(undefined);
    running.set((rows) => [...rows, row]);
    try {
      await action();
      return true;
    } catch (failure) {
      setError(failure);
      return false;
    } finally {
      running.set((rows) => rows.filter((each) => each !== row));
    }
  }

  const busyRows = running.use();
  return {
    busy: busyRows.length > 0,
    isBusy: (row: Row) => busyRows.includes(row),
    error,
    run,
    reset: () => setError(undefined),
  };
}
