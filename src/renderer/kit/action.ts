import { useState } from "react";

interface ActionState {
  busy: boolean;
  /** Why the last run has failed; gone as soon as the next one begins. */
  error?: unknown;
}

/** Something that the user orders by a button: whether it still runs, and how it has ended. */
export function useAction() {
  const [state, setState] = useState<ActionState>({ busy: false });

  async function run(action: () => Promise<unknown>) {
    setState({ busy: true });
    try {
      await action();
      setState({ busy: false });
    } catch (error) {
      setState({ busy: false, error });
    }
  }

  return { ...state, run, reset: () => setState({ busy: false }) };
}
