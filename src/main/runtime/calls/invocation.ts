import type { DesktopPermissionMode } from "@/bridge/permissionMode";
import { createQueue } from "../../queue";
import { asText, type JsonObject } from "../json";
import type { ServiceScope } from "../signIn";

/** An agent's call of one of this computer's tools. */
export interface Invocation {
  /** The service's id of the call; of a coding agent's turn it is also the run id. */
  requestId: string;
  tool: string;
  args: JsonObject;
  sessionId: string | null;
  /** The user has approved the call already, at the service. */
  preApproved: boolean;
  /** The session's folder or, when it has none, a borrowed one. */
  workspaceRoot: string | null;
  permissionMode: DesktopPermissionMode;
  /** Where the call came from and its results belong. */
  scope: ServiceScope;
  /** Aborted when the user stops the turn: nothing more is done for the call. */
  stopped: AbortSignal;
  /** Aborted by a sign-out: what has begun goes on, but its result reaches nobody. */
  signedOut: AbortSignal;
}

/**
 * Carries out a call and answers the text for the agent; a failure becomes "Error: " and its
 * message.
 */
export type RunTool = (invocation: Invocation) => Promise<string>;

/** An argument of another type counts as missing. */
export function textArgument({ args }: Pick<Invocation, "args">, name: string): string | undefined {
  const value = args[name];
  return typeof value === "string" ? value : undefined;
}

export function listArgument(
  { args }: Pick<Invocation, "args">,
  name: string,
): string[] | undefined {
  const value = args[name];
  return Array.isArray(value) ? value.map(asText) : undefined;
}

/**
 * Calls share the user's files and programs: what one of them does is done before the next begins. Who
 * only reads needs no turn: a drive that has gone would keep it for ever.
 */
const workInOrder = createQueue();

/** Does the work of a call, once all questions are answered and no other call is at work. */
export const work = <Result>(
  { stopped, signedOut }: Invocation,
  run: () => Promise<Result>,
): Promise<Result> =>
  workInOrder(() => {
    stopped.throwIfAborted();
    signedOut.throwIfAborted();
    return run();
  });
