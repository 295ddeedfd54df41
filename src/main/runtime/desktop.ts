import type { sendToPage } from "../bridge";
import type { secureStoreDelete, secureStoreGet, secureStoreSet } from "../secureStore";

/** What the runtime uses of the program around it. Tests hand over their own. */
export interface Desktop {
  userDataFolder: string;
  appVersion: string;
  /** There is a main window, in which the user can be asked. */
  hasWindow: () => boolean;
  sendToPage: typeof sendToPage;
  /** Takes back what the system shows for the client. */
  withdrawNotices: () => void;
  secureStore: {
    get: typeof secureStoreGet;
    set: typeof secureStoreSet;
    delete: typeof secureStoreDelete;
  };
}

export let desktop: Desktop;

/** Comes before every other call of the runtime. */
export function configureLocalExecutor(surroundings: Desktop): void {
  desktop = surroundings;
}
