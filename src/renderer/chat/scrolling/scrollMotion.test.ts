import { expect, test } from "vitest";
import { easeScrollNatural } from "./scrollMotion";

test.each([
  [-1, 0],
  [0.25, 0.594],
  [0.5, 0.873],
  [1.5, 1],
])("after %d of the time, %d of the way is done", (time, way) => {
  expect(easeScrollNatural(time)).toBeCloseTo(way, 3);
});
