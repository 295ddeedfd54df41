import { switchesAt } from "../testing/switches";
import type { Base } from "./call";
import { createService } from "./service";
import { signIn } from "./signIns";

const { runtime, web } = createService();

export interface Reply {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: a test says itself what it expects of a reply.
  body: any;
}

/** Calls of one person in one organisation, written as "POST /v1/documents". */
export function clientOf(user: string, organization = "qingyu") {
  const session = signIn(user);
  const opener =
    (base: Base) =>
    async (call: string, body?: object, headers?: Record<string, string>): Promise<Response> => {
      const [method, path = ""] = call.split(" ");
      const isForm = body instanceof FormData;
      return base.request(path, {
        method,
        headers: {
          Authorization: `Bearer ${session.accessToken}`,
          "x-organization-id": organization,
          ...(!isForm && { "Content-Type": "application/json" }),
          ...headers,
        },
        body: isForm ? body : body && JSON.stringify(body),
      });
    };
  const caller =
    (open: ReturnType<typeof opener>) =>
    async (...call: Parameters<typeof open>): Promise<Reply> => {
      const response = await open(...call);
      const text = await response.text();
      const isJson = response.headers.get("content-type")?.startsWith("application/json");
      return { status: response.status, body: isJson && text ? JSON.parse(text) : text };
    };
  return {
    session,
    runtime: caller(opener(runtime)),
    web: caller(opener(web)),
    /** The reply itself, for those that stay open. */
    open: opener(runtime),
  };
}

export type TestClient = ReturnType<typeof clientOf>;

export const setSwitches: (switches: object) => Promise<Reply["body"]> = switchesAt(
  "http://localhost:12001",
  runtime.fetch,
);
