// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { installTestHost } from "../../../dev/testing/host";
import { deleteEvent, getEventById } from "./events/events";
import { DesktopHttpError } from "./http";
import { carryOut, makeOnce, UnknownOutcome } from "./orders";
import { api } from "./requests";

const host = installTestHost();
vi.spyOn(console, "info").mockImplementation(() => {});

const cut = new Error("socket hang up");
const gateway = new DesktopHttpError(502, "<html><h1>Bad Gateway</h1></html>");
const refusal = new DesktopHttpError(409, "");
const closed = new DesktopHttpError(503, '{"error":"维护中"}');

const answer = (value: string) => () => Promise.resolve(value);
const fail = (error: Error) => () => Promise.reject(error);

test.each([
  ["answered", answer("done"), fail(cut), "done"],
  ["refused", fail(refusal), answer("done"), refusal],
  ["refused by a closed service", fail(closed), answer("done"), closed],
  ["lost and carried out", fail(cut), answer("done"), "done"],
  ["lost at a gateway and carried out", fail(gateway), answer("done"), "done"],
  ["lost and not carried out", fail(cut), fail(new Error("not there")), UnknownOutcome],
  ["lost with all that could tell", fail(cut), fail(cut), UnknownOutcome],
  ["lost after a long wait", () => wait(60).then(fail(cut)), answer("done"), UnknownOutcome],
])("an order that is %s", async (_case, order, look, outcome) => {
  const end = await carryOut<string>(order, look).catch((error) => error);
  expect(end instanceof UnknownOutcome ? UnknownOutcome : end).toBe(outcome);
});

test.each([
  ["there was no way to the service", "fetch failed: getaddrinfo ENOTFOUND zavik.example", false],
  ["the computer is offline", "net::ERR_INTERNET_DISCONNECTED", false],
  ["the connection broke", "fetch failed: read ECONNRESET", true],
])("an order may have been carried out or not when %s", async (_case, reason, mayBeDone) => {
  await host.signIn("linyue");
  const failure = new Error(`Desktop network request failed (${reason})`);
  vi.spyOn(host.api, "netFetch").mockRejectedValueOnce(failure);
  const end = await carryOut(() => api.post("/v1/events")).catch((error) => error);
  expect(end instanceof UnknownOutcome).toBe(mayBeDone);
});

/** Lets the clock of the page go on by so many seconds. */
async function wait(seconds: number) {
  const now = performance.now();
  vi.spyOn(performance, "now").mockReturnValueOnce(now + seconds * 1000);
}

test("what may have been made is looked for before it is made again", async () => {
  const rows = [{ id: "old", name: "周报" }];
  let isReachable = false;
  const order = () =>
    makeOnce({
      what: "周报",
      known: [...rows],
      async make() {
        rows.push({ id: `new ${rows.length}`, name: "周报" });
        throw cut;
      },
      list: async () => (isReachable ? rows : fail(cut)()),
      isIt: ({ name }) => name === "周报",
    });
  await expect(order()).rejects.toThrow(UnknownOutcome);
  await expect(order()).rejects.toThrow(cut);
  isReachable = true;
  expect(await order()).toMatchObject({ id: "new 1" });
  expect(rows).toHaveLength(2);
  // From now on it is known, and the next one is another.
  expect(await order()).toMatchObject({ id: "new 2" });
});

test("what was there before is known although the service was not well when it was asked", async () => {
  const rows = [{ id: "old" }];
  const list = vi.fn(async () => [...rows]).mockRejectedValueOnce(gateway);
  const making = { what: "another one", list, isIt: () => true };
  async function make() {
    rows.push({ id: "new" });
    throw cut;
  }
  expect(await makeOnce({ ...making, make })).toEqual({ id: "new" });
});

test("what can be replaced or deleted twice is sent again, and what is gone is deleted", async () => {
  await host.signIn("linyue");
  const path = "/v1/agents/scout/skills";
  await host.dev({ rules: [{ method: "PUT", path, status: 502 }] });
  await api.put(path, { slugs: [] });
  expect(await host.requests(path)).toHaveLength(2);
  await deleteEvent("evt01");
  await deleteEvent("evt01");
  await expect(getEventById("evt01")).rejects.toThrow("404");
});
