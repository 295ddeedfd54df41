// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { installTestHost } from "../../../dev/testing/host";
import { DesktopHttpError } from "./http";
import { carryOut, UnknownOutcome } from "./orders";

const host = installTestHost();
const cut = new Error("socket hang up");
const gateway = new DesktopHttpError(504, "<html><h1>Gateway Timeout</h1></html>");
const refusal = new DesktopHttpError(409, "");
const closed = new DesktopHttpError(503, '{"error":"维护中"}');

test.each([
  ["whose answer is lost counts when it is found done", cut, "done", "done"],
  ["that a gateway answers for the service, too", gateway, "done", "done"],
  ["that can't be found is neither done nor refused", cut, undefined, UnknownOutcome],
  ["that is refused is not looked for", refusal, "done", refusal],
  ["nor is one that a closed service refuses", closed, "done", closed],
])("an order %s", async (_case, failure, found, outcome) => {
  await host.signIn("linyue");
  const order = carryOut(
    () => Promise.reject(failure),
    async () => found,
  );
  const end = await order.catch((error) => (error === failure ? error : error.constructor));
  expect(end).toBe(outcome);
});
