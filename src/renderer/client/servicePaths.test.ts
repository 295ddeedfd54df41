import { expect, test } from "vitest";
import { servicePath } from "./servicePaths";

test("an id stays within its segment, whatever it holds", () => {
  expect(servicePath`/v1/events/${"a/../b?c#d"}/read`).toBe("/v1/events/a%2F..%2Fb%3Fc%23d/read");
  expect(() => servicePath`/v1/events/${".."}/read`).toThrow('".." is no id');
});
