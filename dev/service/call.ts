import type { HttpBindings } from "@hono/node-server";
import type { Context, Hono } from "hono";
import { HTTPException } from "hono/http-exception";
import type { Organization, Role, User } from "./store/people";
import type { Table } from "./store/store";

interface CallEnvironment {
  Bindings: Partial<HttpBindings>;
  Variables: { user: User; organization: Organization; role: Role };
}

export type Call = Context<CallEnvironment>;
/** One of the two bases: the runtime API or the web application. */
export type Base = Hono<CallEnvironment>;

export function refusal(status: 400 | 401 | 403 | 404 | 409 | 413 | 503, error: string) {
  return new HTTPException(status, { message: error });
}

/** Whether an address names this computer itself. */
export function isLoopback(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  return protocol === "http:" && ["127.0.0.1", "localhost", "[::1]"].includes(hostname);
}

/** The JSON body of a call. Clients send the JSON type with empty bodies too. */
export async function bodyOf<Body extends object>(call: Call): Promise<Partial<Body>> {
  const text = await call.req.text();
  if (!text) return {};
  try {
    const body = JSON.parse(text);
    if (body && typeof body === "object") return body;
  } catch {}
  throw refusal(400, "请求内容不是有效的 JSON");
}

/** The record of this id, as long as it belongs to the organisation of the call. */
export function recordOf<Row extends { organizationId: string }>(
  call: Call,
  table: Table<Row>,
  id: string | undefined,
): Row {
  const row = table.get(id ?? "");
  if (!row || row.organizationId !== call.get("organization").id) throw refusal(404, "内容不存在");
  return row;
}

/** Viewers read, everybody else may change what the organisation shares. */
export function requireEditor(call: Call): void {
  if (call.get("role") === "VIEWER") throw refusal(403, "没有编辑权限");
}
