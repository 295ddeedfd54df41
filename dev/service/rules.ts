import { createMiddleware } from "hono/factory";
import type { Call } from "./call";

/** What happens to the next requests that match, in place of the plain answer or beside it. */
export interface Rule {
  method?: string;
  /** `*` stands for any text. */
  path: string;
  /** 1 when nothing is given. */
  times?: number;
  status?: number;
  body?: unknown;
  type?: string;
  /** The work is done all the same, before this answer. */
  done?: true;
  delayMs?: number;
  hold?: string;
  drop?: "before" | "after";
  without?: string;
}

interface Gate {
  opened: Promise<void>;
  open: () => void;
}

let rules: Rule[] = [];
const gates = new Map<string, Gate>();

export function addRules(added: Rule[]): void {
  if (!added.length) rules = [];
  for (const rule of added) {
    rules.push({ ...rule });
    if (rule.hold) closeGate(rule.hold);
  }
}

/** Whoever waits at this gate goes on when it is opened; so does whoever comes later. */
export function closeGate(name: string): Gate {
  let open = () => {};
  const opened = new Promise<void>((resolve) => {
    open = resolve;
  });
  const gate = { opened, open };
  gates.set(name, gate);
  return gate;
}

export function openGate(name: string): void {
  gates.get(name)?.open();
}

export function clearRules(): void {
  rules = [];
  for (const gate of gates.values()) gate.open();
  gates.clear();
}

export function pathMatches(pattern: string, path: string): boolean {
  const literal = pattern.split("*").map((part) => part.replace(/[\\^$.|?+()[\]{}]/g, "\\$&"));
  return new RegExp(`^${literal.join(".*")}$`).test(path);
}

function takeRule(method: string, path: string): Rule | undefined {
  const rule = rules.find(
    (candidate) =>
      (!candidate.method || candidate.method === method) && pathMatches(candidate.path, path),
  );
  if (!rule) return;
  rule.times = (rule.times ?? 1) - 1;
  if (rule.times <= 0) rules = rules.filter((candidate) => candidate !== rule);
  return rule;
}

export const applyRules = createMiddleware(async (call, next) => {
  const rule = takeRule(call.req.method, new URL(call.req.url).pathname);
  if (!rule) return next();
  if (rule.delayMs) await new Promise((resolve) => setTimeout(resolve, rule.delayMs));
  if (rule.hold) await gates.get(rule.hold)?.opened;
  if (rule.drop === "before") return cutConnection(call as Call);
  if (rule.status && !rule.done) return givenAnswer(rule.status, rule);
  await next();
  if (rule.status) call.res = givenAnswer(rule.status, rule);
  if (rule.drop === "after") {
    await call.res.body?.cancel();
    call.res = cutConnection(call as Call);
  }
  if (rule.without) call.res.headers.delete(rule.without);
});

function givenAnswer(status: number, { body, type }: Rule): Response {
  if (body === undefined || status === 204) return new Response(null, { status });
  const isText = typeof body === "string";
  return new Response(isText ? body : JSON.stringify(body), {
    status,
    headers: {
      "Content-Type": type ?? (isText ? "text/plain; charset=utf-8" : "application/json"),
    },
  });
}

/** The client sees the connection end; the answer reaches nobody but the log of requests. */
function cutConnection(call: Call): Response {
  call.env.incoming?.socket.destroy();
  return new Response(null, { status: 499 });
}
