// Views shared with the web application ask these of its server. The client has no session there,
// so the calls fail before anything is sent, and the views show what they show without an answer.

async function withWebRuntimeAccess(): Promise<never> {
  throw new Error("Authenticated organization context is required");
}

export const loadEventRevisions = (_eventId: string) => withWebRuntimeAccess();
export const markRuntimeEventRead = (_eventId: string) => withWebRuntimeAccess();

/** Where the service for voice devices listens, on this computer. */
export const resolveInternalApiBaseUrl = () => "http://127.0.0.1:8787";
