import { DesktopHttpError } from "./http";
import { stageOf } from "./session/calls";

const codes: Record<number, string> = { 401: "unauthorized", 403: "forbidden", 409: "conflict" };

const codeOf = (status: number) => (status >= 500 ? "unavailable" : (codes[status] ?? "failed"));

/** Why the runtime API has not done something. Its status is 0 when the service has not answered. */
export class RuntimeError extends Error {
  readonly status: number;
  readonly code: string;

  constructor(what: string, status: number, code = codeOf(status)) {
    super(`Runtime ${what} ${code} (${status})`);
    this.status = status;
    this.code = code;
  }
}

/** Lets a call fail in its own way. In what was never sent, the service has had no part. */
export async function failAs<Reply>(
  Failure: new (status: number) => RuntimeError,
  call: Promise<Reply>,
) {
  try {
    return await call;
  } catch (error) {
    if (stageOf(error) !== "sent") throw error;
    throw new Failure(error instanceof DesktopHttpError ? error.status : 0);
  }
}
