import { createHash } from "node:crypto";
import { createMiddleware } from "hono/factory";
import type { Call } from "./call";

interface LoggedRequest {
  n: number;
  at: string;
  base: "R" | "W";
  method: string;
  path: string;
  query: Record<string, string>;
  headers: Record<string, string>;
  body: unknown;
  /** Both are missing while the answer is being worked out. */
  status?: number;
  ms?: number;
}

let requests: LoggedRequest[] = [];
let count = 0;

export function clearRequestLog(): void {
  requests = [];
}

export function loggedRequests(fits: (request: LoggedRequest) => boolean): LoggedRequest[] {
  return requests.filter(fits);
}

/** Keeps what the client sent, for tests to read. */
export function logRequests(base: "R" | "W") {
  return createMiddleware(async (call, next) => {
    const started = Date.now();
    count += 1;
    const request: LoggedRequest = {
      n: count,
      at: new Date(started).toISOString(),
      base,
      method: call.req.method,
      path: new URL(call.req.url).pathname,
      query: call.req.query(),
      headers: call.req.header(),
      body: await readableBody(call as Call),
    };
    requests.push(request);
    if (requests.length > 2000) requests.shift();
    await next();
    request.status = call.res.status;
    request.ms = Date.now() - started;
  });
}

async function readableBody(call: Call): Promise<unknown> {
  const type = call.req.header("content-type") ?? "";
  if (type.startsWith("multipart/form-data")) {
    const fields: Record<string, string> = {};
    const files = [];
    for (const [name, value] of await call.req.formData()) {
      if (typeof value === "string") fields[name] = value;
      else {
        const bytes = new Uint8Array(await value.arrayBuffer());
        files.push({ name, fileName: value.name, type: value.type, ...digestOf(bytes) });
      }
    }
    return { fields, files };
  }
  if (!type.startsWith("application/json")) {
    const bytes = new Uint8Array(await call.req.arrayBuffer());
    return bytes.length ? digestOf(bytes) : null;
  }
  const text = await call.req.text();
  try {
    return text ? JSON.parse(text, maskSecrets) : null;
  } catch {
    return text;
  }
}

function digestOf(bytes: Uint8Array) {
  return { size: bytes.length, sha256: createHash("sha256").update(bytes).digest("hex") };
}

/** The secret of a WeCom bot, and the addresses of its materials, which hold a key. */
function maskSecrets(this: object, name: string, value: unknown): unknown {
  const isSecret = name === "botSecret" || (name === "url" && "capabilityKey" in this);
  return isSecret ? "•••" : value;
}
