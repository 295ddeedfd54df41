import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { serve } from "@hono/node-server";
import type { PendingDesktopLocalApproval } from "@/bridge/approvals";
import { operations } from "@/bridge/contract";
import { callsInHand } from "@/main/runtime/calls/calls";
import { setLocalExecutorAuth } from "@/main/runtime/localExecutor";
import { knownHostIdentity } from "@/main/runtime/registration";
import { setWorkspaceRoot, startSession } from "@/main/runtime/sessionSlots";
import { type Invocation, postedResults } from "../service/computers/invocations";
import { loggedRequests } from "../service/requestLog";
import { pathMatches } from "../service/rules";
import { createService } from "../service/service";
import { installTestDesktop } from "./desktop";
import { switchesAt } from "./switches";

type ToolCall = Partial<Invocation> & { tool: string };

/** Waits until there is something to answer. */
async function until<Found>(find: () => Found | undefined): Promise<Found> {
  for (;;) {
    const found = find();
    if (found !== undefined) return found;
    await wait(5);
  }
}

/**
 * A signed-in computer at a development service of its own, with a folder chosen for the chat
 * `ses01`. What a test asks for goes the whole way from the service to the computer and back.
 */
export async function startTestComputer() {
  const desktop = installTestDesktop();
  const server = serve({ fetch: createService().runtime.fetch, port: 0, hostname: "127.0.0.1" });
  const address = await until(() => server.address() ?? undefined);
  const apiBaseUrl = `http://127.0.0.1:${(address as { port: number }).port}`;

  /** The switches of the development service. */
  const dev = switchesAt(apiBaseUrl);

  /** What the computer has sent to the service. */
  const requests = (path: string) => loggedRequests((request) => pathMatches(path, request.path));

  async function signIn(organizationId = "qingyu", personId = "linyue") {
    const { session } = await dev<{ session: { accessToken: string } }>({
      signIn: { user: personId },
    });
    const { accessToken } = session;
    await setLocalExecutorAuth({ accessToken, personId, organizationId, apiBaseUrl });
    return session;
  }

  /** Waits until the computer has nothing to do but to ask for work, and has asked. */
  const untilItPolls = () =>
    until(() => {
      const last = requests("/v1/desktop/executor/poll").at(-1);
      const { hostId } = (last?.body ?? {}) as { hostId?: string };
      const isOpen = last?.status === undefined && hostId === knownHostIdentity()?.hostId;
      return isOpen && callsInHand().size === 0 ? last : undefined;
    });

  /** Has the service call a tool; answers the id of the call. */
  async function invoke(call: ToolCall): Promise<string> {
    const invocation = { sessionId: "ses01", args: {}, ...call };
    return (await dev<{ requestId: string }>({ invoke: invocation })).requestId;
  }

  const resultOf = (requestId: string) =>
    until(() => postedResults().find((result) => result.requestId === requestId));

  /** The text that a tool's call brings the agent. */
  const run = async (call: ToolCall) => (await resultOf(await invoke(call))).text;

  const questions: PendingDesktopLocalApproval[] = [];
  desktop.onPage(operations.localExecutor.onRequestApproval, (asked) => questions.push(asked));

  /** The next question that the page has been told to show. */
  const nextQuestion = () => until(() => questions.shift());

  const workspace = mkdtempSync(join(tmpdir(), "zavik-workspace-"));
  function openChat() {
    setWorkspaceRoot("ses01", workspace);
    startSession("ses01");
  }

  openChat();
  await signIn();
  await untilItPolls();
  return {
    ...desktop,
    workspace,
    dev,
    requests,
    signIn,
    openChat,
    untilItPolls,
    invoke,
    resultOf,
    run,
    nextQuestion,
  };
}
