const stops = new Map<string, () => void>();

/** Each chat pane says how its running turn is stopped, for those who are about to close it. */
export function registerPaneStop(paneId: string, stop: () => void) {
  stops.set(paneId, stop);
}

export function unregisterPaneStop(paneId: string) {
  stops.delete(paneId);
}

export function stopPane(paneId: string) {
  stops.get(paneId)?.();
}
