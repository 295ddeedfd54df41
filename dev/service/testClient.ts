import type { Base } from "./call";
import { createService } from "./service";
import { signIn } from "./signIns";

const { runtime, web } = createService();

export interface Reply {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: a test says itself what it expects of a reply.
  body: any;
}

type Headers = Record<string, string>;

/** Calls of one person in one organisation, written as "POST /v1/documents". */
export function clientOf(user: string, organization = "qingyu") {
  const session = signIn(user);
  const caller =
    (base: Base) =>
    async (call: string, body?: object, headers?: Headers): Promise<Reply> => {
      const [method, path = ""] = call.split(" ");
      const isForm = body instanceof FormData;
      const response = await base.request(path, {
        method,
        headers: {
          Authorization: `Bearer ${session.accessToken}`,
          "x-organization-id": organization,
          ...(!isForm && { "Content-Type": "application/json" }),
          ...headers,
        },
        body: isForm ? body : body && JSON.stringify(body),
      });
      const text = await response.text();
      const isJson = response.headers.get("content-type")?.startsWith("application/json");
      return { status: response.status, body: isJson && text ? JSON.parse(text) : text };
    };
  return { session, runtime: caller(runtime), web: caller(web) };
}

export async function setSwitches(switches: object): Promise<void> {
  await runtime.request("/__dev", { method: "POST", body: JSON.stringify(switches) });
}
