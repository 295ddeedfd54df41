import { createMiddleware } from "hono/factory";
import { bodyOf, type Call } from "./call";

/** Given for a key once its first call is through; nothing when that call was refused. */
type Answer = { status: number; body: string } | undefined;

const answers = new Map<string, Promise<Answer>>();

export function forgetAnswers(): void {
  answers.clear();
}

/**
 * A repeated write with a known key gets the first answer again and changes nothing. A try that
 * was refused, or a message that could not be delivered, doesn't use up its key.
 */
export const answerOnce = createMiddleware(async (call: Call, next) => {
  const key = call.req.method === "POST" && (await keyOf(call));
  if (!key) return next();
  const place = `${call.get("user").id} ${call.req.path} ${key}`;
  while (answers.has(place)) {
    const known = await answers.get(place);
    if (known) {
      const headers = { "Content-Type": "application/json" };
      return new Response(known.body, { status: known.status, headers });
    }
  }

  let settle = (_answer: Answer) => {};
  answers.set(
    place,
    new Promise((resolve) => {
      settle = resolve;
    }),
  );
  await next();
  const body = call.res.ok ? await call.res.clone().text() : "";
  const isDone = call.res.ok && !body.includes('"delivered":false');
  if (!isDone) answers.delete(place);
  settle(isDone ? { status: call.res.status, body } : undefined);
});

async function keyOf(call: Call): Promise<string | undefined> {
  const named = call.req.header("idempotency-key") ?? call.req.header("x-idempotency-key");
  if (named || !call.req.header("content-type")?.startsWith("application/json")) return named;
  return (await bodyOf<{ idempotencyKey: string }>(call)).idempotencyKey;
}
